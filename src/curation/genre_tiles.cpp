#include "curation/genre_tiles.h"

#include "base/pattern.h"
#include "catalog/catalog_db.h"
#include "ui/texts/i18n.h"

namespace {

constexpr int coversPerTile = 3;

struct Genre {
  QString label;
  QStringList keywords;
};

QList<Genre> genres() {
  return {
      {I18n::l("Action", "Action"), {"action"}},
      {I18n::l("Comédie", "Comedy"), {"comed", "coméd", "humour"}},
      {I18n::l("Frisson", "Thrills"), {"horreur", "horror", "épouvante", "epouvante", "thriller"}},
      {I18n::l("Science-fiction", "Sci-fi"), {"science", "sci-fi", "scifi"}},
      {I18n::l("Animation", "Animation"), {"animation", "anime", "dessin"}},
      {I18n::l("Drame", "Drama"), {"drame", "drama"}},
      {I18n::l("Policier", "Crime"), {"polic", "crime", "criminel"}},
      {I18n::l("Romance", "Romance"), {"romance", "romanti"}},
      {I18n::l("Famille", "Family"), {"famil", "jeunesse", "enfant", "kids"}},
      {I18n::l("Documentaire", "Documentary"), {"docu"}},
  };
}

QList<Category> offeredOf(const QList<Category>& all, const Audience& viewer) {
  const Audience audience = viewer.knowing(MediaKind::vod, all);
  QList<Category> offered = audience.permitted(all);
  offered.removeIf([&](const Category& category) {
    return audience.hiddenCategoryIds(MediaKind::vod).contains(category.id);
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
    const auto best = bestCategory(offered, *counts, genre.keywords);
    if (!best) continue;
    const Cards cards = co_await CatalogDb::seasonal(
        sourceId, MediaKind::vod, audience, {.cats = genre.keywords, .limit = coversPerTile});
    QStringList covers;
    for (const VariantGroup& card : cards)
      if (!card.item.cover.isEmpty()) covers << card.item.cover;
    if (covers.size() == coversPerTile) tiles.append({genre.label, *best, covers});
  }
  co_return tiles;
}

std::optional<QString> GenreTiles::bestCategory(const QList<Category>& categories,
                                                const QHash<QString, int>& counts,
                                                const QStringList& keywords) {
  static const Pattern adult(uR"(adult|xxx|\+18|18\+)");
  std::optional<QString> best;
  int most = 0;
  for (const Category& category : categories) {
    const QString name = category.name.toLower();
    const auto isInName = [&name](const QString& keyword) { return name.contains(keyword); };
    if (counts.value(category.id) <= most || adult.test(name) ||
        std::ranges::none_of(keywords, isInName))
      continue;
    best = category.id;
    most = counts.value(category.id);
  }
  return best;
}
