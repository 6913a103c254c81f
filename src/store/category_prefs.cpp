/*
 * Applies the user's hiding, naming and order to a provider's categories, and makes changed copies
 * of these settings. They are looked up by `keyOf`, an id or a prefixed name, so the provider's
 * names are needed until `named` puts the user's in at the very end. `asWrittenIn` carries keys
 * made of names over to the names listed today. `apply` hides, sorts and names, in this order.
 */
#include "store/category_prefs.h"

#include "store/categories_meant.h"
#include "store/storage/stored_json.h"

namespace {

using Categories = CategoryPrefs::Categories;

constexpr qsizetype longestName = 60;
const QString byNamePrefix = u"n:"_qs;

// Two categories of one name share a key when `byName` is set, so they are hidden, named and moved
// together.
QStringList distinctKeys(const Categories& categories, bool byName) {
  QStringList keys;
  for (const Category& category : categories) keys << CategoryPrefs::keyOf(category, byName);
  keys.removeDuplicates();
  return keys;
}

QHash<QString, qsizetype> placesOf(const QStringList& keys) {
  QHash<QString, qsizetype> places;
  for (qsizetype place = 0; place < keys.size(); ++place) places.insert(keys[place], place);
  return places;
}

// Keys without a place get `order.size()` and so go last, where the stable sort keeps the
// provider's order: with the order c, a the list a, b, c, d becomes c, a, b, d.
Categories inOrder(Categories categories, const QStringList& order, bool byName) {
  const auto places = placesOf(order);
  std::ranges::stable_sort(categories, {}, [&](const Category& category) {
    return places.value(CategoryPrefs::keyOf(category, byName), order.size());
  });
  return categories;
}

Categories named(Categories categories, const CategoryPrefs& prefs, bool byName) {
  for (Category& category : categories) category.name = prefs.nameOf(category, byName);
  return categories;
}

} // namespace

CategoryPrefs CategoryPrefs::fromJson(const Json& value) {
  CategoryPrefs prefs{.hidden = json::texts(json::at(value, "h")),
                      .order = json::texts(json::at(value, "o"))};
  prefs.hidden.removeAll(QString());
  prefs.hidden.removeDuplicates();
  prefs.order.removeDuplicates();
  for (const auto& [key, name] : json::object(json::at(value, "n")).items())
    if (const QString trimmed = json::text(name).trimmed(); name.is_string() && !trimmed.isEmpty())
      prefs.names.insert(QString::fromStdString(key), trimmed);
  return prefs;
}

Json CategoryPrefs::toJson() const {
  Json value = Json::object();
  if (!hidden.isEmpty()) value["h"] = hidden;
  for (const auto& [key, name] : names.asKeyValueRange()) value["n"][key.toStdString()] = name;
  if (!order.isEmpty()) value["o"] = order;
  return value;
}

QString CategoryPrefs::keyOf(const Category& category, bool byName) {
  return byName ? byNamePrefix + category.name : category.id;
}

// With "n:Drama" hidden and "DRAMA ✨" listed, the copy hides "n:DRAMA ✨". A name that means
// nothing in this list keeps its key, so the decision is there when the category returns; one
// whose alike categories were all decided themselves is dropped.
CategoryPrefs CategoryPrefs::asWrittenIn(const Categories& ofProvider, bool byName) const {
  if (!byName || isEmpty()) return *this;
  QStringList listed;
  for (const Category& category : ofProvider) listed << category.name;
  CategoriesMeant inList(listed);
  const auto eachToday = [&](const QStringList& keys, const auto& take) {
    QStringList decided;
    for (const QString& key : keys) decided << key.mid(byNamePrefix.size());
    const auto meant = inList.by(decided);
    for (const QString& name : std::as_const(decided))
      for (const QString& category : meant.value(name, {name}))
        take(byNamePrefix + category, byNamePrefix + name);
  };
  CategoryPrefs copy;
  eachToday(hidden, [&](const QString& key, const QString&) { copy.hidden << key; });
  eachToday(order, [&](const QString& key, const QString&) { copy.order << key; });
  eachToday(names.keys(), [&](const QString& key, const QString& before) {
    copy.names.insert(key, names[before]);
  });
  // Two old spellings can lead to the same category of today.
  copy.hidden.removeDuplicates();
  copy.order.removeDuplicates();
  return copy;
}

Categories CategoryPrefs::apply(const Categories& categories, bool byName) const {
  if (isEmpty()) return categories;
  Categories visible = categories;
  visible.removeIf([&](const Category& category) { return isHidden(category, byName); });
  return arrange(visible, byName);
}

// Sorting must come before naming, which overwrites the provider's name that the keys are made of.
Categories CategoryPrefs::arrange(const Categories& categories, bool byName) const {
  return named(inOrder(categories, order, byName), *this, byName);
}

QSet<QString> CategoryPrefs::hiddenIds(const Categories& categories, bool byName) const {
  QSet<QString> ids;
  for (const Category& category : categories)
    if (isHidden(category, byName)) ids << category.id;
  return ids;
}

bool CategoryPrefs::isHidden(const Category& category, bool byName) const {
  return hidden.contains(keyOf(category, byName));
}

QString CategoryPrefs::nameOf(const Category& category, bool byName) const {
  return names.value(keyOf(category, byName), category.name);
}

CategoryPrefs CategoryPrefs::hide(const Category& category, bool byName) const {
  CategoryPrefs copy = *this;
  if (!isHidden(category, byName)) copy.hidden << keyOf(category, byName);
  return copy;
}

CategoryPrefs CategoryPrefs::unhide(const Category& category, bool byName) const {
  CategoryPrefs copy = *this;
  copy.hidden.removeAll(keyOf(category, byName));
  return copy;
}

CategoryPrefs CategoryPrefs::rename(const Category& category, const QString& name,
                                    bool byName) const {
  CategoryPrefs copy = *this;
  const QString clipped = name.trimmed().left(longestName);
  // Compared after clipping, so blanks around the provider's name don't make a name of the user's.
  if (clipped.isEmpty() || clipped == category.name)
    copy.names.remove(keyOf(category, byName));
  else
    copy.names.insert(keyOf(category, byName), clipped);
  return copy;
}

// Moves within the shown keys, then writes these back into the slots that shown keys have in the
// whole order. With a, b, c and b not shown, moving c up turns a, c into c, a and the whole into
// c, b, a; `compactOrder` then keeps c, b.
CategoryPrefs CategoryPrefs::move(const Categories& shown, const Category& category, int step,
                                  bool byName, const Categories& all) const {
  // By id: a shown category may carry the user's name, and a key holds the provider's.
  const auto providers = [&](const Category& any) {
    const auto found = std::ranges::find(all, any.id, &Category::id);
    return found == all.end() ? any : *found;
  };
  Categories originals;
  std::ranges::transform(shown, std::back_inserter(originals), providers);
  QStringList moved = distinctKeys(originals, byName);
  const qsizetype from = moved.indexOf(keyOf(providers(category), byName));
  // Not shown, or past either end: nothing changes.
  if (from < 0 || from + step < 0 || from + step >= moved.size()) return *this;
  moved.move(from, from + step);

  QStringList arranged = distinctKeys(inOrder(all, order, byName), byName);
  qsizetype next = 0;
  for (QString& key : arranged)
    if (moved.contains(key)) key = moved.at(next++);
  CategoryPrefs copy = *this;
  copy.order = compactOrder(arranged, distinctKeys(all, byName));
  return copy;
}

// Walks back from the end while the places in the provider's list fall: for b, a, c, d against a,
// b, c, d it passes d, c, a and stops at b, which alone is kept. A key the provider doesn't list
// stops it too, as its place would otherwise be lost.
QStringList CategoryPrefs::compactOrder(const QStringList& order, const QStringList& providerKeys) {
  const auto places = placesOf(providerKeys);
  qsizetype kept = order.size();
  for (qsizetype following = providerKeys.size(); kept > 0; --kept) {
    const qsizetype place = places.value(order[kept - 1], -1);
    if (place < 0 || place > following) break;
    following = place;
  }
  return order.first(kept);
}
