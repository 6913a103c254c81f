/*
 * Reads and changes the category and channel preferences of a source, which lie in the household's
 * settings under the source's sync key. Channel preferences have two forms: with the ids under
 * which they were kept, and, from channelPrefs(), with the ids that the channels have today.
 * Changes to a channel start from the kept form and pass the whole of it to keep(); working from
 * the translated form would write every id anew.
 */
#include "store/personal/arrangements.h"

#include "store/storage/stored_json.h"

CategoryPrefs Arrangements::categoryPrefs(MediaKind kind, const Source* source) const {
  if (!source) source = _household.sources.current();
  if (!source) return {};
  // The memo goes by the source's id, the settings by its sync key.
  return _categories[itemKey(kind, source->id)].get(_household.stamp(), [&] {
    const Json& ofSource =
        json::at(_household.settings.get(setting::categoryPrefs), source->syncKey());
    return CategoryPrefs::fromJson(json::at(ofSource, kindName(kind)));
  });
}

void Arrangements::setCategoryPrefs(MediaKind kind, const CategoryPrefs& prefs) {
  if (!_household.sources.current()) return;
  const QString syncKey = _household.sources.current()->syncKey();
  const Json& all = _household.settings.get(setting::categoryPrefs);
  // The settings nest kind within source, so both levels are rebuilt around the one change and the
  // other kinds and sources stay as they are.
  const Json ofSource = Stored::with(json::at(all, syncKey), kindName(kind), prefs.toJson());
  _household.settings.set(setting::categoryPrefs, Stored::with(all, syncKey, ofSource));
}

ChannelPrefs Arrangements::channelPrefs(const Source* source) const {
  if (!source) source = _household.sources.current();
  if (!source) return {};
  return _channels[source->id].get(_household.stamp(), [&] {
    return keptChannelPrefs(*source).underIds([&](const QString& id) {
      return _household.titleIds.today(source->id, MediaKind::live, id);
    });
  });
}

void Arrangements::hideChannel(const MediaItem& channel) {
  const Source* source = _household.sources.current();
  if (!source) return;
  _household.titleIds.noteName(source->id, channel);
  keep(keptChannelPrefs(*source).hide(_household.titleIds.toKeep(source->id, channel)));
}

void Arrangements::showChannel(const QString& id) {
  const Source* source = _household.sources.current();
  if (!source) return;
  ChannelPrefs prefs = keptChannelPrefs(*source);
  // Several kept ids may mean this one channel today. If one of them stayed hidden, so would the
  // channel.
  for (const QString& keptId : keptIdsIn(prefs.hidden(), id)) prefs = prefs.unhide(keptId);
  keep(prefs);
}

void Arrangements::renameChannel(const MediaItem& channel, const QString& name) {
  const Source* source = _household.sources.current();
  if (!source) return;
  ChannelPrefs prefs = keptChannelPrefs(*source);
  // The former name goes under each kept id first, else one left under another id could compete
  // with the new name.
  for (const QString& keptId : keptIdsIn(prefs.names(), channel.id))
    prefs = prefs.rename({.kind = MediaKind::live, .id = keptId}, {});
  _household.titleIds.noteName(source->id, channel);
  keep(prefs.rename(_household.titleIds.toKeep(source->id, channel), name));
}

ChannelPrefs Arrangements::keptChannelPrefs(const Source& source) const {
  return ChannelPrefs::fromJson(
      json::at(_household.settings.get(setting::channelPrefs), source.syncKey()));
}

// Needs a current source, which it doesn't check: the callers return early when there is none.
void Arrangements::keep(const ChannelPrefs& prefs) {
  _household.settings.set(setting::channelPrefs,
                          Stored::with(_household.settings.get(setting::channelPrefs),
                                       _household.sources.current()->syncKey(), prefs.toJson()));
}

// Looks up backwards, from today's id to the kept ones: it asks for each kept id what it is today
// and drops those that are another channel.
QStringList Arrangements::keptIdsIn(const ChannelPrefs::Names& names, const QString& id) const {
  QStringList ids = names.ids();
  ids.removeIf([&](const QString& keptId) {
    return _household.titleIds.today(_household.sources.currentId(), MediaKind::live, keptId) != id;
  });
  return ids;
}

QString Arrangements::channelName(const MediaItem& item) const {
  return item.kind == MediaKind::live ? channelPrefs().nameOf(item) : item.name;
}
