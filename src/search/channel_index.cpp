/*
 * Builds a searchable list once: the channels are sifted by the lineup rules, rows that are
 * headings go, and then names and ids are tied to positions in what is left.
 */
#include "search/channel_index.h"

#include "media/channel_country.h"

ChannelIndex::ChannelIndex(QList<MediaItem> channels, const LineupRules& rules)
    : _channels(lineupOf(std::move(channels), rules).channels) {
  _channels.removeIf([](const auto& row) { return ChannelCountry::isHeading(row.name); });
  // Must follow the removal, since find() uses the places that it returns as positions in
  // _channels.
  _names = ChannelNames(_channels, rules.prefs.names());
  for (const MediaItem& channel : std::as_const(_channels))
    _places.insert(channel.id, _places.size());
}

QList<MediaItem> ChannelIndex::find(const QString& query, qsizetype most) const {
  QList<MediaItem> found;
  for (const qsizetype place : _names.find(query).mid(0, most)) found << _channels[place];
  return found;
}

const MediaItem* ChannelIndex::byId(const QString& id) const {
  const auto place = _places.constFind(id);
  return place == _places.cend() ? nullptr : &_channels[*place];
}
