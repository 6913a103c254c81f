#include "store/personal/arrangements.h"

#include "store/storage/stored_json.h"

CategoryPrefs Arrangements::categoryPrefs(MediaKind kind, const Source* source) const {
  if (!source) source = _household.sources.current();
  if (!source) return {};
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
  const Json ofSource = Stored::with(json::at(all, syncKey), kindName(kind), prefs.toJson());
  _household.settings.set(setting::categoryPrefs, Stored::with(all, syncKey, ofSource));
}

ChannelPrefs Arrangements::channelPrefs(const Source* source) const {
  if (!source) source = _household.sources.current();
  if (!source) return {};
  return _channels[source->id].get(_household.stamp(), [&] {
    return ChannelPrefs::fromJson(
        json::at(_household.settings.get(setting::channelPrefs), source->syncKey()));
  });
}

void Arrangements::setChannelPrefs(const ChannelPrefs& prefs) {
  if (!_household.sources.current()) return;
  _household.settings.set(setting::channelPrefs,
                          Stored::with(_household.settings.get(setting::channelPrefs),
                                       _household.sources.current()->syncKey(), prefs.toJson()));
}

QString Arrangements::channelName(const MediaItem& item) const {
  return item.kind == MediaKind::live ? channelPrefs().nameOf(item) : item.name;
}
