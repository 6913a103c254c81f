/*
 * Loads a source's live categories, filters them for the current viewer and builds the column from
 * them. Data runs one way: provider categories are stored, arranged under the audience's rules and
 * then listed with the recent channels, favourites and groups. Changes that affect the rules
 * repeat the filtering, while other changes only rebuild the entries.
 */
#include "live/categories/live_categories.h"

#include "arranger/category_arranger.h"
#include "base/waiting.h"
#include "catalog/catalog.h"
#include "store/store.h"
#include "ui/texts/i18n.h"
#include "ui/theme/responsive.h"

LiveCategories::LiveCategories(const Source& source, SectionGate& gate)
    : _source(source), _audience(Audience::current().includingHidden()) {
  // Arrangements and audience decide which categories are permitted and visible, so these need the
  // full refresh. What the handlers below follow only affects the listed entries and their labels.
  gate.follow(Store::get(), {&Store::arrangementsChanged, &Store::audienceChanged},
              [this] { refresh(); });
  gate.follow(Store::get(), {&Store::recentChannelsChanged, &Store::historyChanged},
              [this] { showEntries(); });
  connect(&I18n::get(), &I18n::changed, this, &LiveCategories::showEntries);
  connect(&Responsive::get(), &Responsive::changed, this, &LiveCategories::showEntries);
  showEntries();
}

QCoro::Task<> LiveCategories::load() {
  const auto wanted = _loading.next();
  const QList<Category> last = co_await Catalog(_source).lastLiveCategories();
  if (!wanted()) co_return;
  // An empty cache is skipped, so `arrived` isn't sent before there is something to show.
  if (!last.isEmpty()) take(last);

  const auto fresh = co_await Catalog(_source).categories(MediaKind::live);
  if (!wanted()) co_return;
  // A panel that is down gives an empty list, too: what is known is worth more than that.
  if (!isEmpty() && (!fresh || fresh->isEmpty())) co_return;
  // Only reached with a failure when nothing is known yet. A successful but empty answer is taken
  // in that case, and `arrived` is still sent.
  if (!fresh) {
    emit failed(fresh.failure());
    co_return;
  }
  take(*fresh);
}

void LiveCategories::take(QList<Category> categories) {
  _ofProvider = std::move(categories);
  refresh();
  emit arrived();
}

void LiveCategories::refresh() {
  // The audience has to know the categories before it judges them, as a child's permissions depend
  // on them.
  const Audience now = Audience::current().includingHidden().knowing(MediaKind::live, _ofProvider);
  _arranged = ArrangedCategories(MediaKind::live, now.permitted(_ofProvider));
  showEntries();
  // The new audience is stored before the signal goes out, so listeners already read the new
  // rules. An equal one sends nothing and spares them a reload.
  if (std::exchange(_audience, now) != now) emit audienceChanged();
}

void LiveCategories::showEntries() {
  Store& store = Store::get();
  const bool isChips = Responsive::isPhone();
  std::vector<CategoryEntry> entries;
  if (!store.channels().recent().isEmpty())
    entries.push_back({CategoryKey::recent, I18n::l("Récentes", "Recent")});
  entries.push_back({CategoryKey::favorites, I18n::l("Favoris", "Favorites")});
  // A phone's chips leave the groups out, so a group's key has no row there.
  if (!isChips)
    for (const LiveGroup& group : store.channels().groups())
      entries.push_back({CategoryKey::ofGroup(group.id), group.name});
  for (const Category& category : _arranged.visible())
    entries.push_back({category.id, category.name});
  entries.push_back({CategoryKey::all, isChips ? I18n::l("Toutes", "All")
                                               : I18n::l("Toutes les chaînes", "All channels")});
  // Hidden categories and hidden channels are added up: two of the one and three of the other give
  // 5 in the label.
  const qsizetype hidden =
      _arranged.hiddenIds().size() + store.arrangements().channelPrefs().hidden().ids().size();
  entries.push_back({CategoryKey::organize, organizeCategoriesLabel(int(hidden))});
  _entries.show(std::move(entries));
}

QString LiveCategories::initialCategory(const QString& remembered) const {
  const bool isListed = _entries.indexOf(remembered) >= 0;
  // A remembered group is not resumed even when it is listed. The choice then falls to Favourites
  // if it has live channels, next to the first visible category, and last to all channels.
  if (isListed && !CategoryKey::isGroup(remembered)) return remembered;
  if (!Store::get().favorites().liveChannels().isEmpty()) return CategoryKey::favorites;
  const QList<Category> visible = _arranged.visible();
  return visible.isEmpty() ? CategoryKey::all : visible.first().id;
}

int LiveCategories::rowOf(const QString& key) const {
  const int row = _entries.indexOf(key);
  // Favourites is listed unconditionally and the constructor fills the column, so the fallback
  // finds a row.
  return row >= 0 ? row : _entries.indexOf(CategoryKey::favorites);
}
