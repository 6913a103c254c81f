/*
 * Matches a source's film categories to a fixed table of genres by the words in their names, then
 * fetches posters for the matches. The tiles keep the order of the table, and a genre is left out
 * when its categories are empty or have too few covers. If the categories or their counts can't be
 * read, there are no tiles at all.
 */
#include "curation/genre_tiles.h"

#include "catalog/catalog_db.h"
#include "media/adult_names.h"
#include "media/genre_words.h"
#include "ui/texts/i18n.h"

namespace {

constexpr int coversPerTile = 3;

struct Genre {
  QString label;
  FilmGenres genres;
};

// The labels are translated at the call; a static table would keep the language of its first use.
QList<Genre> genres() {
  using enum FilmGenre;
  return {
      {I18n::l("Action", "Action"), Action},
      {I18n::l("Comédie", "Comedy"), Comedy},
      {I18n::l("Frisson", "Thrills"), Horror | Thriller},
      {I18n::l("Science-fiction", "Sci-fi"), ScienceFiction},
      {I18n::l("Animation", "Animation"), Animation},
      {I18n::l("Drame", "Drama"), Drama},
      {I18n::l("Policier", "Crime"), Crime},
      {I18n::l("Romance", "Romance"), Romance},
      {I18n::l("Famille", "Family"), Family},
      {I18n::l("Documentaire", "Documentary"), Documentary},
  };
}

QList<Category> offeredOf(const QList<Category>& all, const Audience& viewer) {
  const Audience audience = viewer.knowing(MediaKind::vod, all);
  QList<Category> offered = audience.permitted(all);
  offered.removeIf([&](const Category& category) {
    // Categories with adult names are dropped for every audience, an unrestricted one included.
    return isAdultCategory(category.name) ||
           audience.hiddenCategoryIds(MediaKind::vod).contains(category.id);
  });
  return offered;
}

} // namespace

QCoro::Task<QList<GenreTile>> GenreTiles::load(QString sourceId, Audience audience) {
  QList<GenreTile> tiles;
  if (sourceId.isEmpty()) co_return tiles;
  const auto categories = co_await CatalogDb::catsOf(sourceId, MediaKind::vod);
  const auto counts = co_await CatalogDb::counts(sourceId, MediaKind::vod);
  if (!categories || !counts) co_return tiles;

  const QList<Category> offered = offeredOf(*categories, audience.in(sourceId));
  const QList<Genre> table = genres();
  for (const Genre& genre : table) {
    QList<Category> fitting = offered;
    // One shared genre is enough, so a category can count for several tiles.
    fitting.removeIf(
        [&](const Category& each) { return !(genresNamedIn(each.name) & genre.genres); });
    const auto countOf = [&](const Category& each) { return counts->value(each.id); };
    const auto fullest = std::ranges::max_element(fitting, {}, countOf);
    // max_element gives end() for an empty list, so that test has to come before the dereference.
    // A category without a count has 0.
    if (fullest == fitting.end() || countOf(*fullest) == 0) continue;

    SeasonalQuery best{.limit = coversPerTile, .needsCover = true};
    // The covers may come from any fitting category, though the tile opens only the fullest. The
    // query takes names, not ids.
    for (const Category& each : std::as_const(fitting)) best.cats << each.name;
    const Cards cards = co_await CatalogDb::seasonal(sourceId, MediaKind::vod, audience, best);
    QStringList covers;
    for (const VariantGroup& card : cards) covers << card.item.cover;
    if (covers.size() == coversPerTile) tiles.append({genre.label, fullest->id, covers});
  }
  co_return tiles;
}
