/*
 * Works out what a viewer gets from the parental rules and the household's hidden categories.
 * `current` copies both out of the store, and `knowing` sorts a source's categories into sets of
 * ids, which `allows` and `hides` then look up. Until `knowing` has run for a kind, a restricted
 * viewer's sets are empty and `allows` refuses each item of it.
 */
#include "store/audience.h"

#include "media/adult_names.h"
#include "store/store.h"

namespace {

constexpr MediaKind allKinds[] = {MediaKind::live, MediaKind::vod, MediaKind::series};

QSet<QString> setOf(const QStringList& ids) { return {ids.begin(), ids.end()}; }

QStringList namesOf(const QList<Category>& categories) {
  QStringList names;
  for (const Category& category : categories) names << category.name;
  return names;
}

} // namespace

Audience::Audience(ParentalFilter rules, QString sourceId, QHash<QString, Hidden> hiddenBySource)
    : _rules(std::move(rules)), _sourceId(std::move(sourceId)),
      _hiddenBySource(std::move(hiddenBySource)) {
  const Hidden hidden = _hiddenBySource.value(_sourceId);
  // Keys made from names can't be compared with an item's category ids; `knowing` translates them.
  if (hidden.byName) return;
  for (size_t kind = 0; kind < _ids.size(); ++kind)
    _ids[kind].hidden = {hidden.keys[kind].begin(), hidden.keys[kind].end()};
}

Audience Audience::current() {
  Store& store = Store::get();
  QHash<QString, Hidden> hiddenBySource;
  // Takes in each source, so that `in` can change over without asking the store again.
  for (const Source& source : store.sources().all()) {
    Hidden& hidden = hiddenBySource[source.id];
    hidden.byName = source.categoriesByName();
    for (const MediaKind kind : allKinds)
      hidden.keys[size_t(kind)] = store.arrangements().categoryPrefs(kind, &source).hidden;
  }
  return {store.parental().filter(), store.sources().currentId(), hiddenBySource};
}

Audience Audience::unrestricted() { return {ParentalFilter::forAdults(), {}}; }

Audience Audience::in(const QString& sourceId) const {
  // Ids mean something within one source only, so another one starts without known categories.
  return sourceId == _sourceId ? *this : Audience(_rules, sourceId, _hiddenBySource);
}

Audience Audience::knowing(MediaKind kind, const QList<Category>& categories) const {
  Audience informed = *this;
  CategoryIds& ids = informed._ids[size_t(kind)];
  // Comes before the return below, since hidden categories concern unrestricted viewers too.
  if (const Hidden hidden = _hiddenBySource.value(_sourceId); hidden.byName) {
    ids.hidden = CategoryPrefs{.hidden = hidden.keys[size_t(kind)]}
                     .asWrittenIn(categories, true)
                     .hiddenIds(categories, true);
    ids.areKnown = true;
  }
  if (!isRestricted()) return informed;

  // Starts afresh but for the hidden ids, so nothing stays from an earlier list.
  ids = {.areKnown = true, .hidden = ids.hidden};
  const ParentalFilter rules = _rules.amid(namesOf(categories));
  // For a child's channels a category must be allowed outright; one that is merely not forbidden
  // opens nothing.
  const bool mustBeOffered = isKids() && kind == MediaKind::live;
  if (!mustBeOffered) ids.fit = {QString(), u"0"_qs}; // titles of no category
  for (const auto& [id, name] : categories) {
    if (id.isEmpty()) continue;
    if (rules.allowedCategory(name)) {
      ids.offered << id;
      ids.fit << id;
    } else if (rules.forbidsTitlesOf(name)) {
      ids.forbidden << id;
      if (isAdultCategory(name)) ids.adult << id;
    } else if (!mustBeOffered) {
      ids.fit << id;
    }
  }
  return informed;
}

Audience Audience::includingHidden() const {
  Audience wider = *this;
  // Must go as well as the ids, or a later `knowing` or `in` would bring the hidden categories
  // back.
  wider._hiddenBySource.clear();
  for (CategoryIds& ids : wider._ids) ids.hidden.clear();
  return wider;
}

bool Audience::needsCategories(MediaKind kind) const {
  const Hidden hidden = _hiddenBySource.value(_sourceId);
  return !of(kind).areKnown &&
         (isRestricted() || (hidden.byName && !hidden.keys[size_t(kind)].isEmpty()));
}

QList<Category> Audience::permitted(QList<Category> listed) const {
  // The rules are set up with the names of the whole list, before any are removed.
  const ParentalFilter rules = _rules.amid(namesOf(listed));
  listed.removeIf([&](const Category& each) { return !rules.allowedCategory(each.name); });
  return listed;
}

bool Audience::allows(const MediaItem& item) const {
  if (!isRestricted()) return true;
  const CategoryIds& ids = of(item.kind);
  const QSet<QString> others = setOf(item.otherCategoryIds());
  // An offered main category outweighs a forbidden one beside it, but a merely fit one doesn't.
  // One for adults among the others rules the item out in both cases.
  const bool isInFitOnes = ids.offered.contains(item.categoryId) ||
                           (ids.fit.contains(item.categoryId) && !ids.forbidden.intersects(others));
  return isInFitOnes && !ids.adult.intersects(others) && allows(item.name);
}

bool Audience::hides(const MediaItem& item) const {
  const QSet<QString>& hidden = of(item.kind).hidden;
  // All of an item's categories must be hidden: one that is also listed in a visible category
  // stays.
  return hidden.contains(item.categoryId) && hidden.contains(setOf(item.otherCategoryIds()));
}
