/*
 * Gathers the favourites of all sources into two row models, one of grouped titles and one of
 * channels, and opens, ticks, sorts and removes them. The followed signals lead to load(), which
 * starts two coroutines side by side under one turn; a newer load ends that turn, and the older
 * coroutines give up at their next check. `_groups` remembers the favourites behind each title
 * card, so that remove() can turn card keys back into them. Removal touches the store alone, and
 * the rows are rebuilt by load().
 */
#include "library/favorites/my_list.h"

#include "base/worker.h"
#include "cards/card_actions.h"
#include "cards/open_title.h"
#include "catalog/favorite_channels.h"
#include "catalog/remembered.h"
#include "lists/add_to_list.h"
#include "live/channels/own_channels.h"
#include "media/quality.h"
#include "store/store.h"
#include "ui/texts/i18n.h"

namespace {

/// `groups` come newest first.
QList<FavoriteGroup> sortedFavorites(const QList<FavoriteGroup>& groups, const QString& order,
                                     const QString& sourceId) {
  if (order != u"az" && order != u"rating") return groups;
  // Equal keys keep their order of insertion, so titles of the same rank stay newest first. The
  // rating is negated to put the best in front: 8.5 becomes -8.5 and stands before an unrated
  // title at 0.
  std::multimap<std::pair<double, QString>, FavoriteGroup> byRank;
  for (const FavoriteGroup& group : groups) {
    const MediaItem& item = group.preferred(sourceId).item;
    byRank.emplace(order == u"az" ? std::pair(0.0, Quality::foldTitle(item.cardTitle()))
                                  : std::pair(-item.rating.value_or(0), QString()),
                   group);
  }
  QList<FavoriteGroup> sorted;
  for (const auto& [rank, group] : byRank) sorted << group;
  return sorted;
}

template <class Test> QList<SourcedItem> favoritesWhere(Test test) {
  QList<SourcedItem> some = Store::get().favorites().ofAllSources();
  some.removeIf(std::not_fn(test));
  return some;
}

TitleCard favoriteChannelCard(const MediaItem& channel, const Source& source) {
  return TitleCard::of({channel, {channel}}, source.id,
                       Store::get().arrangements().channelPrefs(&source).nameOf(channel));
}

} // namespace

MyList::MyList(QObject* parent) : QObject(parent) {
  _gate.follow(Store::get(),
               {&Store::favoritesChanged, &Store::audienceChanged, &Store::arrangementsChanged,
                &Store::sourcesChanged},
               [this] { load(); });
  _gate.follow(Remembered::get(), {&Remembered::changed}, [this] { load(); });
  load();
}

void MyList::load() {
  // Ended before the coroutines start, as each takes its hold on the current turn in its first
  // line.
  _turn.end();
  // One for each coroutine. An outdated one returns without counting down, since the newer load
  // has already set this to 2 again.
  _loading = 2;
  detach(loadTitles());
  detach(loadChannels());
}

QCoro::Task<> MyList::loadTitles() {
  const auto wanted = _turn.now();
  Store& store = Store::get();
  // Read once, so that sorting and the cards prefer the same source even if another is selected
  // during the waits.
  const QString current = store.sources().currentId();
  const auto permitted = co_await Remembered::get().judged(
      favoritesWhere([](const auto& favorite) { return favorite.item.kind != MediaKind::live; }));
  const auto groups = co_await inBackground([=, order = store.settings().get(setting::favSort)] {
    return sortedFavorites(groupFavorites(permitted), order, current);
  });
  if (!wanted()) co_return;

  // Cleared only after the check and filled without another wait, so the groups and the cards they
  // belong to change together.
  _groups.clear();
  std::vector<TitleCard> cards;
  for (const FavoriteGroup& group : groups) {
    const auto& [item, sourceId] = group.preferred(current);
    _groups.insert(cards.emplace_back(TitleCard::of(item, sourceId)).key, group);
  }
  _titles.show(std::move(cards));
  --_loading;
  emit changed();
}

QCoro::Task<> MyList::loadChannels() {
  const auto wanted = _turn.now();
  Store& store = Store::get();
  std::vector<TitleCard> cards;
  if (store.sources().current()) {
    // A copy, because the pointer need not stay valid while the coroutine waits.
    const Source source = *store.sources().current();
    const auto own = co_await favoriteChannelsOf(source);
    if (!wanted()) co_return;
    // If the current source fails to answer, its channels are left out and those of the others
    // still appear.
    for (const MediaItem& channel : own.valueOr({}))
      cards.push_back(favoriteChannelCard(channel, source));
  }
  const auto others = co_await Remembered::get().judged(favoritesWhere([](const auto& favorite) {
    return favorite.item.kind == MediaKind::live && isOtherSource(favorite.sourceId);
  }));
  if (!wanted()) co_return;
  // The source is looked up after the last wait; favourites of a source that is gone and channels
  // hidden there are skipped.
  for (const auto& [channel, sourceId] : others)
    if (const Source* source = store.sources().byId(sourceId);
        source && !store.arrangements().channelPrefs(source).isHidden(channel))
      cards.push_back(favoriteChannelCard(channel, *source));
  _channels.show(std::move(cards));
  --_loading;
  emit changed();
}

// False until both halves have arrived, so a list that is still loading doesn't pass for an empty
// one.
bool MyList::isEmpty() const { return _loading == 0 && _titles.count() + _channels.count() == 0; }

QString MyList::sortLabel() const {
  const QString order = Store::get().settings().get(setting::favSort);
  if (order == u"az") return u"A–Z"_qs;
  return order == u"rating" ? I18n::l("Note", "Rating") : I18n::l("Récents", "Recent");
}

void MyList::nextSort() {
  static const QStringList orders{"recent", "az", "rating"};
  Settings& settings = Store::get().settings();
  // An unknown setting gives -1 and is raised to 0, so it moves on to "az" like "recent". From
  // "rating", (2 + 1) % 3 leads back to "recent".
  const qsizetype place = std::max<qsizetype>(0, orders.indexOf(settings.get(setting::favSort)));
  settings.set(setting::favSort, orders.at((place + 1) % orders.size()));
  // Needed here, as no settings signal is among those followed.
  load();
}

void MyList::choose(const TitleCard& card) {
  if (!_isSelecting) return open(card);
  // removeOne() tells whether the key was ticked; if not, it gets ticked now.
  if (!_selected.removeOne(card.key)) _selected << card.key;
  emit selectionChanged();
}

void MyList::open(const TitleCard& card) {
  if (!card.isChannel()) return CardActions::open(card);
  const MediaItem channel = card.item();
  QList<MediaItem> neighbours;
  // Only channels of the same source become neighbours, in the order of the row.
  for (const TitleCard& other : _channels.rows())
    if (other.sourceId == card.sourceId) neighbours << other.item();
  detach(watchChannel(channel, neighbours, card.sourceId));
}

void MyList::showMenu(const TitleCard& card) {
  Menu menu{.title = card.isChannel() ? card.caption : card.title()};
  menu.rows.push_back(
      {card.isChannel()
           ? SheetRow{.icon = "play_arrow-fill", .text = I18n::l("Regarder", "Watch")}
           : SheetRow{.icon = "open_in_new", .text = I18n::l("Ouvrir la fiche", "Open details")},
       [=, this] { open(card); }});
  // The items of a list carry no source.
  if (!card.isChannel() && !isOtherSource(card.sourceId))
    menu.rows.push_back(addToListRow(card.item()));
  // The action holds a copy of the card, since the reference may be gone when the row is chosen.
  menu.rows.push_back({favoriteRow(true), [=, this] { remove({card.key}); }});
  detach(openMenu(menu, _life.now()));
}

void MyList::setSelecting(bool selecting) {
  _isSelecting = selecting;
  _selected.clear();
  emit selectionChanged();
}

void MyList::removeSelected() {
  // Must come first: setSelecting() empties the selection.
  remove(_selected);
  setSelecting(false);
}

void MyList::remove(const QStringList& keys) {
  QList<Favorites::OfSource> gone;
  for (const QString& key : keys) {
    // A title is removed from every source in its group. A key that no longer exists finds an
    // empty group and no channel, and so does nothing.
    for (const auto& [item, sourceId] : _groups.value(key).entries) gone.append({item, sourceId});
    if (const int row = _channels.indexOf(key); row >= 0)
      gone.append({_channels.at(row).item(), _channels.at(row).sourceId});
  }
  if (!gone.isEmpty()) Store::get().favorites().remove(gone);
}
