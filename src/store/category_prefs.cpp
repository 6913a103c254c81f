#include "store/category_prefs.h"

#include "media/plain_words.h"
#include "store/storage/stored_json.h"

namespace {

using Categories = CategoryPrefs::Categories;

constexpr qsizetype longestName = 60;
const QString byNamePrefix = u"n:"_qs;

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

QSet<QString> CategoryPrefs::categoryNames() const {
  QSet<QString> all;
  for (const QString& key : hidden + order + names.keys()) all << key.mid(byNamePrefix.size());
  return all;
}

CategoryPrefs CategoryPrefs::withAlike(const QHash<QString, QString>& newNames) const {
  CategoryPrefs copy = *this;
  for (const auto& [name, newName] : newNames.asKeyValueRange()) {
    const QString key = byNamePrefix + name;
    const QString newKey = byNamePrefix + newName;
    if (hidden.contains(key) && !hidden.contains(newKey)) copy.hidden << newKey;
    if (names.contains(key) && !names.contains(newKey)) copy.names.insert(newKey, names[key]);
    if (order.contains(key) && !order.contains(newKey))
      copy.order.insert(copy.order.indexOf(key) + 1, newKey);
  }
  return copy;
}

Categories CategoryPrefs::apply(const Categories& categories, bool byName) const {
  if (isEmpty()) return categories;
  Categories visible = categories;
  visible.removeIf([&](const Category& category) { return isHidden(category, byName); });
  return arrange(visible, byName);
}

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

CategoryPrefs CategoryPrefs::unhide(const Category& category, bool byName,
                                    const Categories& all) const {
  const QString own = keyOf(category, byName);
  const QStringList listed = distinctKeys(all, byName);
  const auto isFormerName = [&](const QString& key) {
    return byName && !listed.contains(key) && nameKey(key) == nameKey(own);
  };
  CategoryPrefs copy = *this;
  copy.hidden.removeIf([&](const QString& key) { return key == own || isFormerName(key); });
  return copy;
}

CategoryPrefs CategoryPrefs::rename(const Category& category, const QString& name,
                                    bool byName) const {
  CategoryPrefs copy = *this;
  const QString clipped = name.trimmed().left(longestName);
  if (clipped.isEmpty() || clipped == category.name)
    copy.names.remove(keyOf(category, byName));
  else
    copy.names.insert(keyOf(category, byName), clipped);
  return copy;
}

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
