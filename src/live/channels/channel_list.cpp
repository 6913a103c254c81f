/*
 * Loads a category's channels, sifts them by the household's rules and derives the visible rows
 * from them. Data runs from `load` through `sift` to `show`, which replaces `_lineup`, and on to
 * `showSight`, which replaces `_visible` and `_rows` together, so that a place means the same
 * channel in both. Search and country work on `_lineup` alone and load nothing. Two turns guard
 * the waits: `_selection` makes an older load stale, `_showing` an older sight.
 */
#include "live/channels/channel_list.h"

#include "base/worker.h"
#include "live/channels/favorite_order.h"
#include "sources/human_error.h"
#include "store/channel_names.h"
#include "store/store.h"

namespace {

/// From this length on, going through a list, or letting go of it, costs much of a frame.
constexpr qsizetype longList = 2000;

// An empty set holds nothing, and a direct hit spares the search through the kept ids. Those catch
// a channel that was saved under another id.
bool isAmong(const QSet<QString>& ids, const MediaItem& channel) {
  if (ids.isEmpty() || ids.contains(channel.id)) return !ids.isEmpty();
  return std::ranges::any_of(channel.keptIds(),
                             [&](const QString& id) { return ids.contains(id); });
}

} // namespace

ChannelList::ChannelList(const Source& source, const LiveCategories& categories, SectionGate& gate)
    : _source(source), _categories(categories) {
  // Fills names and favourites before the first list comes, as rows are made from these copies and
  // not from the store.
  followStore();
  gate.follow(Store::get(), {&Store::favoritesChanged, &Store::arrangementsChanged}, [this] {
    followStore();
    followArrangements();
  });
  connect(&_countries, &CountryFilter::picked, this, [this] { detach(refilter()); });
}

void ChannelList::open(const QString& categoryKey) {
  _category = categoryKey;
  showLoading();
  detach(load());
}

void ChannelList::showLoading() {
  // A load still under way must not fill the list that is emptied here, nor may a search still
  // waiting in the timer reach the next category.
  _selection.end();
  _searchTimer.stop();
  _searchText.clear();
  _query.clear();
  emit searchTextChanged();
  _loading = true;
  show({});
}

void ChannelList::showFailure(const Failure& failure) {
  _failure = failure;
  _loading = false;
  const bool mayPass = failure.isPassing() || failure.kind == Failure::Expired; // it is renewed
  if (mayPass) _retryTimer.once(_retryPauses.next(), [this] { emit retryDue(); });
  emit changed();
}

QCoro::Task<> ChannelList::load() {
  const auto wanted = _selection.next();
  if (auto cached = co_await cachedChannels(_source, _category); !cached.isEmpty() && wanted()) {
    Lineup lineup = co_await sift(std::move(cached));
    if (!wanted()) co_return;
    // If the rules leave nothing of the cached channels, the list goes on loading, and the fresh
    // answer decides whether it is empty.
    _loading = lineup.channels.isEmpty();
    show(std::move(lineup));
    // The rules may have changed while the worker sifted. This catches up, and may itself start a
    // newer load, which is why `wanted` is asked again right after.
    followArrangements();
  }
  if (!wanted()) co_return;

  auto fresh = co_await freshChannels(_source, _categories.audience(), _category);
  if (!wanted()) co_return;
  if (!fresh) {
    // Cached channels on the screen outweigh a failed refresh; the failure is then not shown.
    if (!hasChannels()) showFailure(fresh.failure());
    co_return;
  }
  Lineup lineup = co_await sift(std::move(*fresh));
  if (!wanted()) co_return;
  _loading = false;
  show(std::move(lineup));
  followArrangements();
}

LineupRules ChannelList::rules() const {
  LineupRules rules{_categories.audience(), Store::get().arrangements().channelPrefs(), {}};
  // Hidden categories matter only in the list of all channels. One that is opened by itself still
  // shows its channels.
  if (_category == CategoryKey::all) rules.hiddenCategoryIds = _categories.arranged().hiddenIds();
  return rules;
}

QCoro::Task<Lineup> ChannelList::sift(QList<MediaItem> channels) const {
  // `rules()` reads the store here, on the calling side. The worker gets only values.
  return inBackground([channels = std::move(channels), rules = rules()]() mutable {
    return lineupOf(std::move(channels), rules);
  });
}

/// Also what another device has hidden leaves the open list, and what is shown again returns.
void ChannelList::followArrangements() {
  const LineupRules before = std::exchange(_lineup.rules, rules());
  const LineupRules& now = _lineup.rules;
  if (now.prefs == before.prefs && now.hiddenCategoryIds == before.hiddenCategoryIds) return;
  // If only more is hidden, say A before and A and B now, taking away is enough. If B is shown
  // again, the lineup no longer holds it and has to be loaded anew.
  if (now.hideAllOf(before))
    removeIf([now](const MediaItem& channel) { return now.hides(channel); });
  else
    detach(load());
}

void ChannelList::removeIf(const std::function<bool(const MediaItem&)>& leaves) {
  if (std::ranges::none_of(_lineup.channels, leaves)) return;
  Lineup rest = _lineup;
  rest.removeIf(leaves);
  show(std::move(rest));
}

void ChannelList::moveFavorite(int from, int to) {
  // A channel that is not visible has place -1 and ends here. Past this check the list has at
  // least one entry, so the range for `to` is valid.
  if (from < 0 || from >= _visible.size()) return;
  to = std::clamp(to, 0, int(_visible.size()) - 1);
  if (to == from) return;
  QList<MediaItem>& all = _lineup.channels;
  // Visible places are turned into places of the whole list. With A, B, C, of which A and C are
  // visible, moving 1 to 0 moves C from 2 to 0 and gives C, A, B.
  all.move(all.indexOf(_visible.at(from)), all.indexOf(_visible.at(to)));
  saveFavoriteOrder(all);
  showVisible();
}

QString ChannelList::error() const { return _failure ? humanError(*_failure) : QString(); }

void ChannelList::setSearchText(const QString& text) {
  _searchText = text;
  emit searchTextChanged();
  _searchTimer.once(searchPause, [this] {
    // Compares trimmed texts, so a blank typed after "news" filters nothing anew.
    if (std::exchange(_query, _searchText.trimmed()) != _searchText.trimmed()) detach(refilter());
  });
}

void ChannelList::show(Lineup lineup) {
  _failure.reset();
  _retryTimer.stop();
  if (!lineup.channels.isEmpty()) _retryPauses.reset();
  if (_lineup.channels.size() >= longList) destroyInBackground(std::move(_lineup));
  _lineup = std::move(lineup);
  _hasReplays = std::ranges::any_of(std::as_const(_lineup.channels), &MediaItem::hasArchive);
  // Has to come before `showVisible`: the chosen country filters only if it occurs in the lineup
  // that the filter follows.
  _countries.follow(_lineup);
  showVisible();
  emit changed();
}

QCoro::Task<> ChannelList::refilter() {
  const auto sameCategory = _selection.now();
  const auto latest = _showing.next();
  const Viewpoint from = viewpoint();
  Sight next;
  // A short list is filtered at once, a long one by a worker from the copied viewpoint. If
  // `showVisible` runs meanwhile, it ends this turn and the older sight is dropped.
  if (_lineup.channels.size() < longList)
    next = from.sight();
  else
    next = co_await inBackground([from] { return from.sight(); });
  if (latest()) {
    showSight(std::move(next));
    // The rows carry the hearts of the moment the viewpoint was taken. Favourites changed since
    // then are corrected here.
    showHearts(from.favoriteIds);
  }
  if (sameCategory()) emit refiltered();
}

ChannelList::Viewpoint ChannelList::viewpoint() const {
  return {_lineup, _query, _countries.activeCountry(), _customNames, _favoriteIds, isFavorites()};
}

QList<MediaItem> ChannelList::Viewpoint::found(const QList<MediaItem>& channels) const {
  // The places come by best match and count within the list passed in, not the whole lineup. For
  // favourites 7, 2, 5 becomes 2, 5, 7, so that the user's own order holds.
  QList<qsizetype> places = ChannelNames(channels, customNames).find(query);
  if (keepsOrder) std::ranges::sort(places);
  QList<MediaItem> found;
  for (const qsizetype place : std::as_const(places)) found << channels[place];
  return found;
}

ChannelList::Sight ChannelList::Viewpoint::sight() const {
  Sight sight{.channels = lineup.channels};
  if (!country.isEmpty())
    sight.channels.removeIf([this](const MediaItem& channel) {
      // A channel without a known country yields an empty code, and so drops out as soon as a
      // country is chosen.
      return lineup.countryById.value(channel.id) != country;
    });
  if (!query.isEmpty()) sight.channels = found(sight.channels);
  sight.rows.reserve(sight.channels.size());
  for (const MediaItem& channel : std::as_const(sight.channels))
    sight.rows.push_back({.id = channel.id,
                          .name = customNames.value(channel.id, channel.name),
                          .providerName = channel.name,
                          .cover = channel.cover,
                          .hasArchive = channel.hasArchive,
                          .isFavorite = isAmong(favoriteIds, channel)});
  return sight;
}

void ChannelList::showVisible() {
  _showing.end();
  showSight(viewpoint().sight());
}

void ChannelList::showSight(Sight sight) {
  if (_visible.size() >= longList) destroyInBackground(std::move(_visible));
  _visible = std::move(sight.channels);
  _rows.show(std::move(sight.rows));
  emit visibleChanged();
}

void ChannelList::followStore() {
  const ChannelPrefs::Names names = Store::get().arrangements().channelPrefs().names();
  QSet<QString> favoriteIds;
  for (const MediaItem& channel : Store::get().favorites().liveChannels())
    favoriteIds << channel.id;
  const bool renamed = std::exchange(_customNames, names) != names;
  const QSet<QString> before = std::exchange(_favoriteIds, favoriteIds);
  // New names change the rows' text and what a search finds, so the sight is made again. For
  // favourites alone, touching the hearts is enough.
  if (renamed)
    showVisible();
  else
    showHearts(before);
}

void ChannelList::showHearts(const QSet<QString>& shown) {
  const auto follow = [this](int place) {
    ChannelEntry row = _rows.at(place);
    row.isFavorite = isAmong(_favoriteIds, _visible.at(place));
    _rows.update(place, std::move(row));
  };
  QSet<QString> others; // not in this list, or kept under an id of another day
  // Only ids in one set but not in both matter: from a, b to b, c these are a and c. Ids without a
  // row of their own are left for the slower pass below, which compares kept ids.
  for (const QString& id : (shown | _favoriteIds) - (shown & _favoriteIds))
    if (const int place = placeOf(id); place >= 0)
      follow(place);
    else
      others << id;
  for (int place = 0; !others.isEmpty() && place < _visible.size(); ++place)
    if (isAmong(others, _visible.at(place))) follow(place);
}
