#include "catalog/database/last_known.h"

#include "media/plain_words.h"
#include "media/quality.h"

namespace {

// "0" is how some panels say that a title has none.
const CategoryIds noCategory{QString(), u"0"_qs};

} // namespace

Result<QList<Category>> withLastKnown(QList<Category> listed, const QList<Category>& known,
                                      const Cards& cards) {
  if (listed.isEmpty()) listed = known;
  CategoryIds missing;
  for (const VariantGroup& card : cards)
    for (const MediaItem& version : card.versions) {
      missing << version.categoryId;
      for (const QString& other : version.otherCategoryIds()) missing << other;
    }
  missing.subtract(noCategory);
  const bool needsAny = !missing.isEmpty();
  for (const Category& category : std::as_const(listed)) missing.remove(category.id);
  for (const Category& category : known)
    if (missing.contains(category.id)) listed << category;

  const auto isOne = [](const Category& each) { return !each.id.isEmpty() && each.id != u"*"; };
  if (needsAny && std::ranges::none_of(std::as_const(listed), isOne))
    return Failure(Failure::Server, u"the list of categories is empty"_qs);
  return listed;
}

StrayTitles::StrayTitles(const QList<Category>& listed, const QList<Category>& known,
                         const Cards& cards)
    : _nowhere(noCategory) {
  // Their ids say nothing here: a playlist numbers its categories by their order.
  QSet<QString> names{nameKey(Category::leftOver.toString())};
  for (const auto& [id, name] : listed) {
    if (name == Category::leftOver) _nowhere << id;
    names << nameKey(name);
  }
  const bool anyStray = std::ranges::any_of(cards, [this](const VariantGroup& card) {
    return std::ranges::any_of(card.versions, [this](auto& version) { return isStray(version); });
  });
  if (!anyStray) return;
  for (const Category& category : known)
    if (category.id != u"*" && !names.contains(nameKey(category.name))) _lost << category;
}

void StrayTitles::settle(QList<Category>& listed, Cards& cards,
                         const QList<MediaItem>& stored) const {
  CategoryIds taken;
  for (const Category& category : std::as_const(listed)) taken << category.id;
  QHash<QString, Category> keptAs; // by the stored id
  for (Category category : _lost) {
    const QString before = category.id;
    while (taken.contains(category.id)) category.id += u'\'';
    taken << category.id;
    keptAs.insert(before, category);
  }

  // The id of a playlist's series is made of its category's name, so only its title is the same.
  // What is known by its id has no category of old, or that one; a like title has its own.
  QHash<QString, QString> byId, byTitle;
  for (const MediaItem& title : stored) {
    const QString place = keptAs.value(title.categoryId).id;
    byId.insert(title.id, place);
    if (!place.isEmpty()) byTitle.insert(Quality::cleanTitle(title.name), place);
  }
  CategoryIds used;
  for (auto& [item, versions] : cards) {
    const QString likeIt = byTitle.value(item.name);
    const auto settleOne = [&](MediaItem& title) {
      const QString place = isStray(title) ? byId.value(title.id, likeIt) : QString();
      if (!place.isEmpty()) title.categoryId = place;
      used << title.categoryId;
    };
    settleOne(item);
    std::ranges::for_each(versions, settleOne);
  }
  for (const Category& category : _lost)
    if (const Category& kept = keptAs[category.id]; used.contains(kept.id)) listed << kept;
  listed.removeIf(
      [&](auto& each) { return each.name == Category::leftOver && !used.contains(each.id); });
}
