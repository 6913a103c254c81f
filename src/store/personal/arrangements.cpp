#include "store/personal/arrangements.h"

#include "store/storage/stored_json.h"

namespace {

const QString categoriesKey = u"cat_prefs_v1"_qs;
const QString channelsKey = u"chan_prefs_v1"_qs;

} // namespace

CategoryPrefs Arrangements::categoryPrefs(MediaKind kind, const Source* source) const {
  if (!source) source = _home.sources.current();
  if (!source) return {};
  return _categories[itemKey(kind, source->id)].get(_home.stamp(), [&] {
    const Json& ofSource = json::at(_home.settings.value(categoriesKey), source->syncKey());
    return CategoryPrefs::fromJson(json::at(ofSource, kindName(kind)));
  });
}

void Arrangements::setCategoryPrefs(MediaKind kind, const CategoryPrefs& prefs) {
  if (!_home.sources.current()) return;
  const QString syncKey = _home.sources.current()->syncKey();
  const Json& all = _home.settings.value(categoriesKey);
  const Json ofSource = stored::with(json::at(all, syncKey), kindName(kind), prefs.toJson());
  _home.settings.set(categoriesKey, stored::with(all, syncKey, ofSource),
                     syncKey + u'/' + kindName(kind));
}

QCoro::Task<QSet<QString>> Arrangements::hiddenCategoryIds(MediaKind kind, QString sourceId) const {
  const Source* source =
      sourceId.isEmpty() ? _home.sources.current() : _home.sources.byId(sourceId);
  if (!source) co_return {};
  const CategoryPrefs prefs = categoryPrefs(kind, source);
  if (!source->categoriesByName()) co_return QSet(prefs.hidden.begin(), prefs.hidden.end());
  if (prefs.hidden.isEmpty() || !storeHooks::storedCategories) co_return {};
  co_return prefs.hiddenIds(co_await storeHooks::storedCategories(source->id, kind), true);
}

ChannelPrefs Arrangements::channelPrefs(const Source* source) const {
  if (!source) source = _home.sources.current();
  if (!source) return {};
  return _channels[source->id].get(_home.stamp(), [&] {
    return ChannelPrefs::fromJson(json::at(_home.settings.value(channelsKey), source->syncKey()));
  });
}

void Arrangements::setChannelPrefs(const ChannelPrefs& prefs) {
  if (!_home.sources.current()) return;
  const QString syncKey = _home.sources.current()->syncKey();
  _home.settings.set(channelsKey,
                     stored::with(_home.settings.value(channelsKey), syncKey, prefs.toJson()),
                     syncKey);
}

QString Arrangements::channelName(const MediaItem& item) const {
  return item.kind == MediaKind::live ? channelPrefs().nameOf(item) : item.name;
}
