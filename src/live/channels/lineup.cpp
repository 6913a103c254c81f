/*
 * Fetches the channels of a category from the provider, the store or the cache, and turns such a
 * raw list into a Lineup. The lists from cachedChannels and freshChannels have not been through
 * LineupRules; lineupOf applies them, drops duplicates and counts countries. A successful provider
 * fetch for an unrestricted audience also refreshes the cache that cachedChannels reads next time.
 */
#include "live/channels/lineup.h"

#include "base/worker.h"
#include "catalog/catalog.h"
#include "live/categories/category_key.h"
#include "store/store.h"

namespace {

/// Empty for what is not cached.
QString cacheKeyOf(const Source& source, const QString& categoryKey) {
  // The empty key switches off both reading and writing, so the two sides agree on what is
  // cacheable.
  if (!source.describesTitles() || !CategoryKey::isOfProvider(categoryKey)) return {};
  return InfoCache::keyOf(InfoCache::LiveChannels, source.id, categoryKey);
}

// Takes its arguments by value because it runs detached and may outlive the caller's list.
QCoro::Task<> writeCache(QString key, QList<MediaItem> channels, CredentialMarks marks) {
  Json list = co_await inBackground([channels] {
    Json stored = Json::array();
    for (const MediaItem& channel : channels) stored.push_back(channel.toStored());
    return stored;
  });
  co_await Store::get().cache().write(key, std::move(list), marks);
}

QList<MediaItem> personalChannels(const QString& key) {
  Store& store = Store::get();
  if (key == CategoryKey::favorites) return store.favorites().liveChannels();
  if (key == CategoryKey::recent) return store.channels().recent();
  for (const LiveGroup& group : store.channels().groups())
    if (CategoryKey::ofGroup(group.id) == key) return group.channels;
  return {};
}

} // namespace

bool LineupRules::hideAllOf(const LineupRules& others) const {
  const auto isHidden = [this](const QString& id) { return prefs.hidden().contains(id); };
  // Holds when these rules hide a superset: {a, b, c} against others with {a, b} passes, {a, c}
  // fails because b is back.
  return std::ranges::all_of(others.prefs.hidden().ids(), isHidden) &&
         hiddenCategoryIds.contains(others.hiddenCategoryIds);
}

void Lineup::removeIf(const std::function<bool(const MediaItem&)>& leaves) {
  // The countries go first, while the leaving channels can still be asked for their ids. The
  // predicate runs twice per channel and must answer the same both times.
  for (const MediaItem& channel : std::as_const(channels))
    if (leaves(channel)) countryById.remove(channel.id);
  channels.removeIf(leaves);
  countries = ChannelCountry::tally(countryById.values());
}

Lineup lineupOf(QList<MediaItem> channels, const LineupRules& rules) {
  Lineup lineup{.rules = rules};
  QSet<QString> seen;
  for (MediaItem& channel : channels) {
    // Only accepted channels enter `seen`, so the first allowed one with an id wins.
    if (!rules.audience.allows(channel) || rules.hides(channel) || seen.contains(channel.id))
      continue;
    seen << channel.id;
    if (const QString country = ChannelCountry::of(channel.name); !country.isEmpty())
      lineup.countryById.insert(channel.id, country);
    // The move comes last, since the id and the name are read above.
    lineup.channels.append(std::move(channel));
  }
  lineup.countries = ChannelCountry::tally(lineup.countryById.values());
  return lineup;
}

QCoro::Task<QList<MediaItem>> cachedChannels(Source source, QString categoryKey) {
  const QString key = cacheKeyOf(source, categoryKey);
  if (key.isEmpty()) co_return QList<MediaItem>();
  auto cached = co_await Store::get().cache().readList(key, CredentialMarks(source));
  // A miss looks the same to the caller as a category cached empty.
  if (!cached) co_return QList<MediaItem>();
  co_return co_await inBackground([list = std::move(*cached)]() mutable {
    QList<MediaItem> channels;
    for (const Json& row : Json(std::move(list))) // so that it is freed on this thread, too
      if (row.is_object()) channels.append(MediaItem::fromStored(row));
    return channels;
  });
}

QCoro::Task<Result<QList<MediaItem>>> freshChannels(Source source, Audience audience,
                                                    QString categoryKey) {
  if (CategoryKey::isPersonal(categoryKey))
    co_return co_await Catalog(source).keptChannels(audience, personalChannels(categoryKey));
  const QString categoryId = categoryKey == CategoryKey::all ? QString() : categoryKey;
  auto channels = co_await Catalog(source).streams(MediaKind::live, audience, categoryId);
  // The cache is the household's: a shorter list must not take the place of the whole.
  const QString key = cacheKeyOf(source, categoryKey);
  // A failed fetch leaves the earlier cache entry alone, and the caller doesn't wait for the
  // write.
  if (channels && !key.isEmpty() && !audience.isRestricted())
    detach(writeCache(key, *channels, CredentialMarks(source)));
  co_return channels;
}
