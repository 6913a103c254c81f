/*
 * Finds the listed categories a decided name speaks of: an exact name first, else those with the
 * same `nameKey`, from an index built once, at the first name that isn't listed.
 */
#include "store/categories_meant.h"

#include "media/plain_words.h"

CategoriesMeant::CategoriesMeant(QStringList listed)
    : _listed(std::move(listed)), _present(_listed.begin(), _listed.end()) {}

QHash<QString, QStringList> CategoriesMeant::by(const QStringList& decided) {
  const QSet<QString> all(decided.begin(), decided.end());
  QHash<QString, QStringList> meant;
  for (const QString& name : decided) {
    if (_present.contains(name)) {
      meant.insert(name, {name});
      continue;
    }
    if (_byLetters.isEmpty())
      for (const QString& category : std::as_const(_listed))
        _byLetters[nameKey(category)] << category;
    const auto alike = _byLetters.constFind(nameKey(name));
    if (alike == _byLetters.cend()) continue;
    QStringList& categories = meant[name];
    // If the alike ones were all decided themselves, the name keeps an empty entry.
    for (const QString& category : *alike)
      if (!all.contains(category)) categories << category;
  }
  return meant;
}
