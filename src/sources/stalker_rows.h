#pragma once

// How a portal's rows become items. `portal` is its address: some pictures have no host.

#include "media/episode.h"
#include "media/media_item.h"

namespace StalkerRows {

/// The portal's own id of an item.
QString portalId(const QString& itemId);

/// From its version 5 on the original portal lists most titles without a command that plays: they
/// have files, and these have one. Whoever wants them asks what lies below a film, or below a
/// series, its season and its episode. The words of this question stand where others have a
/// command.
QString filesBelow(const QString& movieId, const QString& seasonId = u"0"_qs,
                   const QString& episodeId = u"0"_qs);
bool hasFiles(const QString& command);

/// What plays a row: an address that lasts or, without one, a command for which the portal makes a
/// link. Both are empty when the row has neither.
struct Stream {
  QString address;
  QString command;
};
Stream streamOf(const Json& row, MediaKind kind);

MediaItem toChannel(const Json& row, const QString& portal = {});
/// A film or a series. Without a category, or with "*", it has the row's own.
///
/// The original portals list a season among the films, as one film with the numbers of its
/// episodes: that is a series, too.
MediaItem mapPortalItem(const Json& row, const QString& categoryId, MediaKind kind,
                        const QString& portal = {});
/// Whether the portal lists it among the films: one of its seasons, or a series that has files.
bool isAmongFilms(const MediaItem& series);
/// One of the files of a film, as a version of it.
MediaItem versionOf(const MediaItem& film, const Json& fileRow);
/// The id of the film that has this version.
QString filmIdOf(const QString& versionId);

/// All other portals list the seasons of a series, each with the numbers of its episodes.
QList<Episode> episodesOf(const Json& seasonRow, const QString& portalSeriesId,
                          const QString& portal = {});
QList<Episode> episodesOf(const MediaItem& seasonFilm);
/// One whose series has files.
Episode episodeOf(const Json& row, const Json& seasonRow, const QString& portalSeriesId,
                  const QString& portal = {});

/// The address in the answer to "create_link"; empty when it holds none of the network.
QString linkOf(const Json& js);

} // namespace StalkerRows

/// The cards of titles among which there may be films and series. Not for the interface thread.
QList<VariantGroup> stalkerGroupsOf(QList<MediaItem> titles);
/// The cards of a portal's catalogue as the backend builds it: {"kind", "items"}, with the "portal"
/// it is of; none without "items". Not for the interface thread.
std::optional<QList<VariantGroup>> stalkerGroupsFromJson(const Json& payload);
