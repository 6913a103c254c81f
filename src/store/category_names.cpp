/*
 * Remembers a source's last category answer for each kind, as ids with names, and compares the
 * next answer with it to find names written anew. `follow` reads the old answer, stores the new
 * one, pairs names that went with names that came by their letters, and passes the pairs to the
 * arrangements and the parental rules. `lastListed` and `isListed` read the same stored answers.
 */
#include "store/category_names.h"

#include "media/plain_words.h"
#include "store/parental/parental_rules.h"
#include "store/personal/arrangements.h"
#include "store/personal/keys.h"
#include "store/storage/stored_json.h"

namespace {

using Names = QSet<QString>;

Names namesOf(const QList<Category>& categories) {
  Names names;
  for (const Category& category : categories) names << category.name;
  return names;
}

/// By their letters. Where two have the same, nobody can tell which one is meant.
QHash<QString, QString> unmistakable(const Names& names) {
  QHash<QString, QString> byLetters;
  // Removed after the loop, since dropping letters at once would let a third name with them in
  // again.
  Names doubtful;
  for (const QString& name : names) {
    const QString letters = nameKey(name);
    if (byLetters.contains(letters)) doubtful << letters;
    byLetters.insert(letters, name);
  }
  for (const QString& letters : std::as_const(doubtful)) byLetters.remove(letters);
  return byLetters;
}

/// The new names by the old ones.
QHash<QString, QString> renamedBetween(const Names& before, const Names& now) {
  // Names in both answers cancel out: from "Drama", "Sport" to "DRAMA ✨", "Sport" just the first
  // pair is left to compare.
  const auto gone = unmistakable(Names(before).subtract(now));
  const auto fresh = unmistakable(Names(now).subtract(before));
  QHash<QString, QString> renamed;
  for (const auto& [letters, name] : gone.asKeyValueRange())
    if (fresh.contains(letters)) renamed.insert(name, fresh[letters]);
  return renamed;
}

} // namespace

void CategoryNames::follow(const Source& source, MediaKind kind, const QList<Category>& listed) {
  // An empty answer must not replace the remembered one, or the next would have nothing to be
  // compared with.
  if (listed.isEmpty() || !_household.sources.byId(source.id)) return;
  Json answer = Json::object();
  QSet<QString> ids;
  for (const auto& [id, name] : listed) {
    if (ids.contains(id)) continue;
    ids << id;
    Stored::append(answer, id, name.toStdString());
  }
  const QString key = Keys::of(Keys::categoryNames, source.id);
  const Json stored = _household.prefs.json(key);
  if (json::at(stored, kindName(kind)) == answer) return;
  // Read before `setJson`, which overwrites it.
  const QList<Category> last = lastListed(source, kind);
  _household.prefs.setJson(key, Stored::with(stored, kindName(kind), answer));

  const bool byName = source.categoriesByName();
  const CategoryPrefs prefs = _arrangements.categoryPrefs(kind, &source);
  Names before = namesOf(last);
  if (last.isEmpty()) {
    // What was decided before the first answer speaks of a category that was surely listed once.
    if (byName) before = prefs.categoryNames();
    // The new answer is stored by now, so a decided name that it still holds counts as listed and
    // isn't taken for a gone one.
    for (const QString& name : _rules.decidedCategories())
      if (!isListed(_household, name)) before << name;
  }
  const auto renamed = renamedBetween(before, namesOf(listed));
  if (renamed.isEmpty()) return;
  // Keys made of ids outlast a new name; those made of names must be rewritten.
  if (byName) _arrangements.setCategoryPrefs(kind, prefs.withAlike(renamed), &source);
  _rules.decideAlike(renamed);
}

QList<Category> CategoryNames::lastListed(const Source& source, MediaKind kind) const {
  const Json stored = _household.prefs.json(Keys::of(Keys::categoryNames, source.id));
  QList<Category> categories;
  for (const auto& [id, name] : json::object(json::at(stored, kindName(kind))).items())
    categories << Category{QString::fromStdString(id), json::text(name)};
  return categories;
}

bool CategoryNames::isListed(const Household& home, const QString& name) {
  const auto holdsIt = [&](const Json& names) {
    const auto isIt = [&](const Json& each) { return json::text(each) == name; };
    return std::ranges::any_of(json::object(names), isIt);
  };
  return std::ranges::any_of(home.sources.all(), [&](const Source& source) {
    const Json byKind = home.prefs.json(Keys::of(Keys::categoryNames, source.id));
    return std::ranges::any_of(json::object(byKind), holdsIt);
  });
}
