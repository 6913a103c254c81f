#include "taste/candidate_pool.h"

#include "catalog/catalog_db.h"
#include "store/store.h"

namespace {

bool holdsAnyOf(const QString& name, const QStringList& pieces) {
  return std::ranges::any_of(
      pieces, [&name](const QString& piece) { return name.contains(piece, Qt::CaseInsensitive); });
}

} // namespace

QString CandidatePool::currentSourceId() { return Store::get().sources().currentId(); }

QCoro::Task<QList<Category>> CandidatePool::categories() const {
  static const QStringList groupings{"VOST", "4K", "SD|", "MULTI", "HD"};
  const CandidatePool pool = *this;
  if (pool._sourceId.isEmpty()) co_return QList<Category>();
  const auto all = (co_await CatalogDb::catsOf(pool._sourceId, pool._kind)).valueOr({});
  const Audience audience = pool._audience.knowing(pool._kind, all);
  QList<Category> offered = audience.permitted(all);
  offered.removeIf([&](const Category& category) {
    return holdsAnyOf(category.name, groupings) ||
           audience.hiddenCategoryIds(pool._kind).contains(category.id);
  });
  co_return offered;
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

QList<Category> CandidatePool::matching(QList<Category> categories, const QStringList& keywords) {
  categories.removeIf([&](const Category& each) { return !holdsAnyOf(each.name, keywords); });
  return categories;
}
