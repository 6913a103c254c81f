/*
 * Stores the groups, recent channels, volumes and guide shifts of the current source as JSON in
 * the preferences. Channels are written under the ids that titleIds picks for keeping and are
 * looked up by today's ids, so callers deal with today's only. Groups and recent channels pass
 * through read() and write(), which also treat the source's credentials; volumes and shifts pass
 * through withValue(), which exchanges one channel's entry. Changed groups and shifts are told to
 * the listeners and a new recent channel has its own signal, while a new volume is stored
 * silently.
 */
#include "store/personal/channel_data.h"

#include "store/personal/keys.h"
#include "store/storage/stored_json.h"

#include <cmath>

namespace {

constexpr qsizetype mostRecent = 20;
constexpr size_t mostVolumes = 300;
constexpr size_t mostShifts = 1000;
/// Earlier versions kept the shifts of all sources together.
const QString formerShiftsKey = u"tavlo_epg_shift_v1"_qs;

bool isChannel(const MediaItem& item) { return item.kind == MediaKind::live && !item.id.isEmpty(); }

// Tells whether the channel was there, which lets toggleInGroup() take out and test in one step.
bool removeChannel(QList<MediaItem>& channels, const QString& id) {
  return channels.removeIf([&](const MediaItem& channel) { return channel.id == id; }) > 0;
}

} // namespace

QList<LiveGroup> ChannelData::groups() const {
  return _groups.get(_household.stamp(keyOf(Keys::liveGroups)), [&] {
    auto groups = Stored::listOf<LiveGroup>(read(Keys::liveGroups));
    for (LiveGroup& group : groups)
      for (MediaItem& channel : group.channels)
        channel = _household.titleIds.today(_household.sources.currentId(), channel);
    return groups;
  });
}

LiveGroup ChannelData::createGroup(const QString& name) {
  const QList<LiveGroup> known = groups();
  LiveGroup group{.name = name.trimmed().isEmpty() ? u"Groupe"_qs : name.trimmed()};
  qint64 time = Clock::nowMs();
  // The id is the time in base 36. While a group has it already the time is counted on by one, so
  // two groups made in the same millisecond still differ.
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
  // An unknown group is neither made nor stored, and the answer is the same as for a channel taken
  // out.
  if (group == all.end()) return false;
  const bool adds = !removeChannel(group->channels, channel.id);
  if (adds) group->channels << channel;
  saveGroups(all);
  return adds;
}

QList<MediaItem> ChannelData::recent() const {
  return _recent.get(_household.stamp(keyOf(Keys::recentChannels)), [&] {
    QList<MediaItem> channels = itemsFromStored(read(Keys::recentChannels));
    // Drops what isn't live or has no id before the ids are translated.
    channels.removeIf(std::not_fn(isChannel));
    for (MediaItem& channel : channels)
      channel = _household.titleIds.today(_household.sources.currentId(), channel);
    return channels;
  });
}

void ChannelData::noteRecent(const MediaItem& channel) {
  QList<MediaItem> channels = recent();
  if (!_household.sources.current() || !isChannel(channel)) return;
  // The channel is in front already, so nothing would change; this spares a write and a signal.
  if (!channels.isEmpty() && channels.first().id == channel.id) return;
  // Taken out before it is put in front, so a channel stands here once. When 20 others are kept,
  // the new one makes 21 and the cut below drops the oldest.
  removeChannel(channels, channel.id);
  channels.prepend(channel);
  channels = channels.mid(0, mostRecent);
  for (MediaItem& each : channels)
    each = _household.titleIds.toKeep(_household.sources.currentId(), each);
  write(Keys::recentChannels, storedItems(channels));
  emit _household.events.recentChannelsChanged();
}

std::optional<double> ChannelData::volume(const QString& channelId) const {
  const Json volumes = _household.prefs.json(commonKeyOf(Keys::channelVolumes));
  const QString& sourceId = _household.sources.currentId();
  // The volume may have been stored under another id than today's, so each is tried and the first
  // that holds a number wins. A stored 250 would be given as 200.
  for (const QString& id : _household.titleIds.keptIds(sourceId, MediaKind::live, channelId))
    if (const Json& percent = json::at(volumes, id); percent.is_number())
      return std::clamp(percent.get<double>(), 0.0, 200.0);
  return std::nullopt;
}

void ChannelData::setVolume(const MediaItem& channel, double percent) {
  if (!_household.sources.current()) return;
  const QString key = commonKeyOf(Keys::channelVolumes);
  // Less than one percent from 100 counts as normal and is stored as no entry: 100.6 removes it,
  // while 98.7 is kept as 99.
  const Json volume = std::abs(percent - 100) >= 1 ? Json(std::lround(percent)) : Json();
  _household.prefs.setJsonOrRemove(
      key, withValue(_household.prefs.json(key), channel, volume, mostVolumes));
}

QHash<QString, int> ChannelData::epgShifts() const {
  return _shifts.get(_household.stamp(), [&] {
    QHash<QString, int> shifts;
    const Json stored =
        _household.prefs.json(shiftsKey(_household.prefs, _household.sources.currentId()));
    // Entries that aren't whole numbers are passed over, and the rest move to today's ids.
    for (const auto& [id, minutes] : json::object(stored).items())
      if (const auto shift = Stored::whole(minutes))
        shifts.insert(_household.titleIds.today(_household.sources.currentId(), MediaKind::live,
                                                QString::fromStdString(id)),
                      int(*shift));
    return shifts;
  });
}

void ChannelData::setEpgShiftMinutes(const MediaItem& channel, int minutes) {
  if (!_household.sources.current()) return;
  const Json shift = minutes == 0 ? Json() : Json(minutes);
  // Reads where the shifts are now but writes below to the source's own key. On the first change
  // this takes the former entries along; after it shiftsKey() finds the own key.
  const Json before =
      _household.prefs.json(shiftsKey(_household.prefs, _household.sources.currentId()));
  // An empty one, too: else the former ones would hold again.
  _household.prefs.setJson(commonKeyOf(Keys::guideShifts),
                           withValue(before, channel, shift, mostShifts));
  _household.events.notifyListeners();
}

QString ChannelData::shiftsKey(const Preferences& prefs, const QString& sourceId) {
  const QString key = Keys::of(Keys::guideShifts, sourceId);
  // Asks whether the key exists, not whether it holds anything: an empty record still shuts out
  // the former one.
  return prefs.contains(key) ? key : formerShiftsKey;
}

Json ChannelData::withValue(Json values, const MediaItem& channel, const Json& value, size_t most) {
  const QString& sourceId = _household.sources.currentId();
  TitleIds& ids = _household.titleIds;
  // Clears the channel under all its ids before the new value goes in under one. Otherwise an old
  // entry could be found first by volume(), or two could fall on one id in epgShifts().
  for (const QString& id : ids.keptIds(sourceId, MediaKind::live, channel.id))
    values = Stored::with(values, id, nullptr);
  if (value.is_null()) return values;
  ids.noteName(sourceId, channel);
  return Stored::withNewest(values, ids.toKeep(sourceId, channel).id, value, most);
}

Json ChannelData::read(QLatin1StringView subject) const {
  const Source* source = _household.sources.current();
  // Undoes what write() did with hideIn(), so what is stored through one must be read through the
  // other. Without a source it gives null, from which the readers make empty lists.
  return source ? CredentialMarks(*source).fillIn(_household.prefs.json(keyOf(subject))) : Json();
}

void ChannelData::write(QLatin1StringView subject, Json value) {
  if (const Source* source = _household.sources.current())
    _household.prefs.setJson(keyOf(subject), CredentialMarks(*source).hideIn(std::move(value)));
}

// Takes a copy on purpose: the ids in it become those for keeping, while the caller's list has
// today's.
void ChannelData::saveGroups(QList<LiveGroup> groups) {
  for (LiveGroup& group : groups)
    for (MediaItem& channel : group.channels)
      channel = _household.titleIds.toKeep(_household.sources.currentId(), channel);
  write(Keys::liveGroups, Stored::arrayOf(groups));
  _household.events.notifyListeners(Topic::Arrangements);
}

QString ChannelData::keyOf(QLatin1StringView subject) const {
  return _household.key(subject, _household.sources.currentId());
}

// Unlike keyOf(), leaves the household out, so that all profiles share the entry.
QString ChannelData::commonKeyOf(QLatin1StringView subject) const {
  return Keys::of(subject, _household.sources.currentId());
}
