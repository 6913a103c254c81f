#pragma once

// How a portal's rows become items.

#include "media/episode.h"
#include "media/media_item.h"

namespace StalkerRows {

/// The portal's own id of an item.
QString portalId(const QString& itemId);

/// What asks the portal for a channel's link; empty when the row has none.
QString commandOf(const Json& channelRow);
MediaItem toChannel(const Json& row);
/// A film or a series. Without a category, or with "*", it has the row's own.
MediaItem mapPortalItem(const Json& row, const QString& categoryId, MediaKind kind);
/// A portal lists seasons, each with the numbers of its episodes.
QList<Episode> episodesOf(const Json& seasonRow, const QString& portalSeriesId);

/// The address in the answer to "create_link"; empty unless it is one of the network.
QString linkOf(const Json& js);

} // namespace StalkerRows

/// The cards of a portal's catalogue as the backend builds it: {"kind", "items"}; none without
/// "items". Not for the interface thread.
std::optional<QList<VariantGroup>> stalkerGroupsFromJson(const Json& payload);
