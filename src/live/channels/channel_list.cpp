#include "live/channels/channel_list.h"

#include "base/worker.h"
#include "live/channels/favorite_order.h"
#include "sources/human_error.h"
#include "store/store.h"

#include <QStringMatcher>

ChannelList::ChannelList(const Source& source, const LiveCategories& categories)
    : _source(source), _categories(categories) {
  readStore();
  connect(&Store::get(), &Store::changed, this, [this] {
    if (readStore()) showVisible();
  });
  connect(&_countries, &CountryFilter::picked, this, &ChannelList::refilter);
}

void ChannelList::open(const QString& categoryKey) {
  _category = categoryKey;
  showLoading();
  detach(load());
}

void ChannelList::showLoading() {
  _selection.end();
  _searchTimer.stop();
  _searchText.clear();
  _query.clear();
  emit searchTextChanged();
  _failure.reset();
  _loading = true;
  show({});
}

void ChannelList::showFailure(const Failure& failure) {
  _failure = failure;
  _loading = false;
  emit changed();
}

QCoro::Task<> ChannelList::load() {
  const auto wanted = _selection.now();
  if (auto cached = co_await cachedChannels(_source, _category); !cached.isEmpty() && wanted()) {
    Lineup lineup = co_await sift(std::move(cached));
    if (!wanted()) co_return;
    _loading = lineup.channels.isEmpty();
    show(std::move(lineup));
  }
  if (!wanted()) co_return;

  auto fresh = co_await freshChannels(_source, _category);
  if (!wanted()) co_return;
  if (!fresh) {
    if (!hasChannels()) showFailure(fresh.failure());
    co_return;
  }
  Lineup lineup = co_await sift(std::move(*fresh));
  if (!wanted()) co_return;
  _loading = false;
  show(std::move(lineup));
}

QCoro::Task<Lineup> ChannelList::sift(QList<MediaItem> channels) const {
  LineupRules rules{_categories.access(), Store::get().arrangements().channelPrefs(), {}};
  if (_category == CategoryKey::all) rules.hiddenCategoryIds = _categories.arranged().hiddenIds();
  return inBackground([channels = std::move(channels), rules]() mutable {
    return lineupOf(std::move(channels), rules);
  });
}

void ChannelList::removeIf(const std::function<bool(const MediaItem&)>& leaves) {
  Lineup rest = _lineup;
  rest.removeIf(leaves);
  show(std::move(rest));
}

void ChannelList::moveFavorite(int from, int to) {
  if (from < 0 || from >= _visible.size()) return;
  to = std::clamp(to, 0, int(_visible.size()) - 1);
  if (to == from) return;
  QList<MediaItem>& all = _lineup.channels;
  all.move(all.indexOf(_visible.at(from)), all.indexOf(_visible.at(to)));
  saveFavoriteOrder(all);
  showVisible();
}

QString ChannelList::error() const { return _failure ? humanError(*_failure) : QString(); }

void ChannelList::setSearchText(const QString& text) {
  _searchText = text;
  emit searchTextChanged();
  _searchTimer.once(searchPause, [this] {
    if (std::exchange(_query, _searchText.trimmed()) != _searchText.trimmed()) refilter();
  });
}

void ChannelList::show(Lineup lineup) {
  _lineup = std::move(lineup);
  _hasReplays = std::ranges::any_of(std::as_const(_lineup.channels), &MediaItem::hasArchive);
  _countries.follow(_lineup);
  showVisible();
  emit changed();
}

void ChannelList::refilter() {
  showVisible();
  emit refiltered();
}

QList<MediaItem> ChannelList::filtered() const {
  const QString country = _countries.activeCountry();
  if (_query.isEmpty() && country.isEmpty()) return _lineup.channels;
  const QStringMatcher query(_query, Qt::CaseInsensitive);
  const auto isFound = [&](const MediaItem& channel) {
    return query.indexIn(channel.name) >= 0 || query.indexIn(_customNames.value(channel.id)) >= 0;
  };
  QList<MediaItem> found;
  for (const MediaItem& channel : _lineup.channels)
    if ((country.isEmpty() || _lineup.countryById.value(channel.id) == country) &&
        (_query.isEmpty() || isFound(channel)))
      found.append(channel);
  return found;
}

void ChannelList::showVisible() {
  _visible = filtered();
  std::vector<ChannelEntry> rows;
  rows.reserve(_visible.size());
  for (const MediaItem& channel : std::as_const(_visible))
    rows.push_back({.id = channel.id,
                    .name = _customNames.value(channel.id, channel.name),
                    .providerName = channel.name,
                    .cover = channel.cover,
                    .hasArchive = channel.hasArchive,
                    .isFavorite = _favoriteIds.contains(channel.id)});
  _rows.show(std::move(rows));
  emit visibleChanged();
}

/// Whether names or hearts have changed.
bool ChannelList::readStore() {
  const ChannelPrefs::Names names = Store::get().arrangements().channelPrefs().names();
  QSet<QString> favoriteIds;
  for (const MediaItem& channel : Store::get().favorites().liveChannels())
    favoriteIds << channel.id;
  if (names == _customNames && favoriteIds == _favoriteIds) return false;
  _customNames = names;
  _favoriteIds = favoriteIds;
  return true;
}
