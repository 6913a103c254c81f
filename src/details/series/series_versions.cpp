/*
 * Finds the versions of a series that the catalog keeps together on one card, and gives them names
 * that tell them apart. The card must still belong to the given series and hold at least two
 * versions; otherwise the list is empty.
 */
#include "details/series/series_versions.h"

#include "catalog/catalog_db.h"
#include "media/kept_title.h"
#include "metadata/version_facts.h"
#include "store/store.h"

namespace {

/// By what the provider's names tell. Where that is the same or nothing, by the category; and else
/// by numbers.
QStringList namesOf(const QList<MediaItem>& versions, const QList<Category>& categories) {
  QStringList marks;
  for (const MediaItem& version : versions)
    marks << VersionFacts::of(version).label(version.rawName());
  // `marks` stays unchanged, so the counting below isn't disturbed by names that are already
  // extended. Marks "4K", "4K", "VF" in the categories Action, Drama, Drama become "4K · Action",
  // "4K · Drama", "VF".
  QStringList names = marks;
  for (qsizetype place = 0; place < names.size(); ++place) {
    if (!marks[place].isEmpty() && marks.count(marks[place]) == 1) continue;
    const auto category = std::ranges::find(categories, versions[place].categoryId, &Category::id);
    if (category == categories.end()) continue;
    names[place] = marks[place].isEmpty() ? category->name : marks[place] + " · " + category->name;
  }
  // A version with neither mark nor category is left with its number alone: an empty name in the
  // second place becomes "2".
  for (qsizetype place = 0; place < names.size(); ++place)
    if (names[place].isEmpty() || names.count(names[place]) > 1)
      names[place] = (names[place] + u' ' + QString::number(place + 1)).trimmed();
  return names;
}

} // namespace

QCoro::Task<QList<SeriesVersion>> versionsOf(Source source, MediaItem series) {
  const auto card =
      co_await CatalogDb::groupOf(source.id, Audience::current(), series.id, MediaKind::series);
  if (!card || card->versions.size() < 2 || !KeptTitle::isStill(*card, series))
    co_return QList<SeriesVersion>();
  // Categories that can't be read count as none; the names then come from marks and numbers.
  const auto categories = co_await CatalogDb::catsOf(source.id, MediaKind::series);
  const QStringList names = namesOf(card->versions, categories.valueOr({}));
  QList<SeriesVersion> versions;
  for (qsizetype place = 0; place < names.size(); ++place)
    versions.append({card->ledBy(card->versions[place]).item, names[place]});
  co_return versions;
}
