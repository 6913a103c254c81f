#include "taste/candidate_pool.h"

#include "catalog/catalog_db.h"
#include "store/store.h"

namespace {

/// Of a quality or a language.
bool isGrouping(const QString& category) {
  static const QStringList marks{"VOST", "4K", "SD|", "MULTI", "HD"};
  return std::ranges::any_of(
      marks, [&](const QString& mark) { return category.contains(mark, Qt::CaseInsensitive); });
}

} // namespace

QString CandidatePool::currentSourceId() { return Store::get().sources().currentId(); }

QCoro::Task<QList<Category>> CandidatePool::categories() const {
  const CandidatePool pool = *this;
  if (pool._sourceId.isEmpty()) co_return QList<Category>();
  const auto all = (co_await CatalogDb::catsOf(pool._sourceId, pool._kind)).valueOr({});
  const Audience audience = pool._audience.knowing(pool._kind, all);
  QList<Category> offered = audience.permitted(all);
  offered.removeIf([&](const Category& category) {
    return audience.hiddenCategoryIds(pool._kind).contains(category.id);
  });
  QList<Category> plain = offered;
  plain.removeIf([](const Category& category) { return isGrouping(category.name); });
  // Some sellers write "HD" or "MULTI" behind every genre.
  const auto tellsAGenre = [](const Category& category) { return !!genresNamedIn(category.name); };
  const bool areGenresMarked =
      std::ranges::none_of(plain, tellsAGenre) && std::ranges::any_of(offered, tellsAGenre);
  co_return plain.isEmpty() || areGenresMarked ? offered : plain;
}

QCoro::Task<Result<Cards>> CandidatePool::bestRated(int limit,
                                                    std::optional<QString> categoryId) const {
  if (_sourceId.isEmpty()) co_return Cards();
  const PageQuery query{.limit = limit, .catId = categoryId, .sort = CatalogOrder::Rating};
  const auto page = co_await CatalogDb::page(_sourceId, _kind, _audience, query);
  if (!page) co_return page.failure();
  Cards cards = *page;
  cards.removeIf([](const VariantGroup& card) { return card.item.cover.isEmpty(); });
  co_return cards;
}

QCoro::Task<Result<Cards>> CandidatePool::bestUnseen(int limit,
                                                     std::optional<QString> categoryId) const {
  if (_kind != MediaKind::vod) co_return co_await bestRated(limit, categoryId);
  const WatchHistory& history = Store::get().history();
  const auto best = co_await bestRated(limit + int(history.finishedIds(_kind).size()), categoryId);
  if (!best) co_return best.failure();
  Cards unseen = *best;
  unseen.removeIf([&](const VariantGroup& card) { return history.hasFinished(card.item); });
  co_return unseen.mid(0, limit);
}

QList<Category> CandidatePool::matching(QList<Category> categories, FilmGenres genres) {
  categories.removeIf([&](const Category& each) { return !(genresNamedIn(each.name) & genres); });
  return categories;
}
