#include "store/personal/channel_data.h"

#include "store/personal/keys.h"
#include "store/storage/stored_json.h"

#include <cmath>

namespace {

constexpr qsizetype mostRecent = 20;
constexpr size_t mostVolumes = 300;
const QString shiftsKey = u"tavlo_epg_shift_v1"_qs;

bool isChannel(const MediaItem& item) { return item.kind == MediaKind::live && !item.id.isEmpty(); }

bool removeChannel(QList<MediaItem>& channels, const QString& id) {
  return channels.removeIf([&](const MediaItem& channel) { return channel.id == id; }) > 0;
}

} // namespace

QList<LiveGroup> ChannelData::groups() const {
  return _groups.get(_household.stamp(keyOf(Keys::liveGroups)),
                     [&] { return Stored::listOf<LiveGroup>(read(Keys::liveGroups)); });
}

LiveGroup ChannelData::createGroup(const QString& name) {
  const QList<LiveGroup> known = groups();
  LiveGroup group{.name = name.trimmed().isEmpty() ? u"Groupe"_qs : name.trimmed()};
  qint64 time = Clock::nowMs();
  do group.id = QString::number(time++, 36);
  while (std::ranges::find(known, group.id, &LiveGroup::id) != known.end());
  saveGroups(known + QList{group});
  return group;
}

void ChannelData::deleteGroup(const QString& id) {
  QList<LiveGroup> all = groups();
  all.removeIf([&](const LiveGroup& group) { return group.id == id; });
  saveGroups(all);
}

bool ChannelData::toggleInGroup(const QString& groupId, const MediaItem& channel) {
  QList<LiveGroup> all = groups();
  const auto group = std::ranges::find(all, groupId, &LiveGroup::id);
  if (group == all.end()) return false;
  const bool adds = !removeChannel(group->channels, channel.id);
  if (adds) group->channels << channel;
  saveGroups(all);
  return adds;
}

QList<MediaItem> ChannelData::recent() const {
  return _recent.get(_household.stamp(keyOf(Keys::recentChannels)), [&] {
    QList<MediaItem> channels = itemsFromStored(read(Keys::recentChannels));
    channels.removeIf(std::not_fn(isChannel));
    return channels;
  });
}

void ChannelData::noteRecent(const MediaItem& channel) {
  QList<MediaItem> channels = recent();
  if (!_household.sources.current() || !isChannel(channel)) return;
  if (!channels.isEmpty() && channels.first().id == channel.id) return;
  removeChannel(channels, channel.id);
  channels.prepend(channel);
  write(Keys::recentChannels, storedItems(channels.mid(0, mostRecent)));
  emit _household.events.recentChannelsChanged();
}

std::optional<double> ChannelData::volume(const QString& channelId) const {
  const Json percent = json::at(_household.prefs.json(volumesKey()), channelId);
  if (!percent.is_number()) return std::nullopt;
  return std::clamp(percent.get<double>(), 0.0, 200.0);
}

void ChannelData::setVolume(const QString& channelId, double percent) {
  if (!_household.sources.current()) return;
  const Json volume = std::abs(percent - 100) >= 1 ? Json(std::lround(percent)) : Json();
  _household.prefs.setJsonOrRemove(
      volumesKey(),
      Stored::withNewest(_household.prefs.json(volumesKey()), channelId, volume, mostVolumes));
}

QHash<QString, int> ChannelData::epgShifts() const {
  return _shifts.get(_household.stamp(shiftsKey), [&] {
    QHash<QString, int> shifts;
    const Json stored = _household.prefs.json(shiftsKey);
    for (const auto& [channelId, minutes] : json::object(stored).items())
      if (const auto shift = Stored::whole(minutes))
        shifts.insert(QString::fromStdString(channelId), int(*shift));
    return shifts;
  });
}

void ChannelData::setEpgShiftMinutes(const QString& channelId, int minutes) {
  const Json shift = minutes == 0 ? Json() : Json(minutes);
  _household.prefs.setJson(shiftsKey,
                           Stored::with(_household.prefs.json(shiftsKey), channelId, shift));
  _household.events.notifyListeners();
}

Json ChannelData::read(QLatin1StringView subject) const {
  const Source* source = _household.sources.current();
  return source ? CredentialMarks(*source).fillIn(_household.prefs.json(keyOf(subject))) : Json();
}

void ChannelData::write(QLatin1StringView subject, Json value) {
  if (const Source* source = _household.sources.current())
    _household.prefs.setJson(keyOf(subject), CredentialMarks(*source).hideIn(std::move(value)));
}

void ChannelData::saveGroups(const QList<LiveGroup>& groups) {
  write(Keys::liveGroups, Stored::arrayOf(groups));
  _household.events.notifyListeners(Topic::Arrangements);
}

QString ChannelData::keyOf(QLatin1StringView subject) const {
  return _household.key(subject, _household.sources.currentId());
}

QString ChannelData::volumesKey() const {
  return Keys::of(Keys::channelVolumes, _household.sources.currentId());
}
