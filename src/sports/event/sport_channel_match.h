#pragma once

#include "media/epg_program.h"
#include "media/media_item.h"
#include "sports/service/sport_records.h"

/// Finds an event's broadcasters among the noisy names of a provider's channels.
namespace SportChannelMatch {

/// "FR| beIN SPORTS 1 HD" gives "beinsports1hd".
QString norm(const QString& name);
/// The words of a broadcaster's name, without quality tags and country codes.
QStringList tokens(const QString& name);

/// At most 300: the broadcasters' channels in their order, then those whose names speak of sport,
/// then all others of sports categories. With a `filter`, only the channels of that one
/// broadcaster. A long list takes a while: not for the interface thread.
QList<MediaItem> hits(const QList<MediaItem>& channels, const QList<Category>& categories,
                      const QList<Broadcaster>& broadcasters, const QString& filter = {});

/// The programme around the kick-off that names one of the teams.
std::optional<EpgProgram> programOf(const SportEvent& event, const QList<EpgProgram>& programs);

} // namespace SportChannelMatch
