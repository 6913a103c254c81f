/*
 * Requests the categories' lists with up to three requests under way, and hands the answers out
 * through next(), which refills the queue before it waits for the oldest.
 */
#include "sources/category_lists.h"

#include "sources/patience.h"

namespace {

constexpr size_t atOnce = 3;

} // namespace

CategoryLists::CategoryLists(const QList<Category>& categories, RequestFor requestFor)
    : _requestFor(std::move(requestFor)) {
  for (const Category& category : categories)
    if (!category.id.isEmpty()) _toAsk << category.id;
}

bool CategoryLists::isOfOneList(const Failure& failure) {
  using enum Failure::Kind;
  return failure.kind == Server || failure.kind == NotFound || failure.kind == Unreadable ||
         failure.kind == Other;
}

void CategoryLists::askAhead() {
  // Until an answer has been ok, a batch is drained without refilling. After three failures the
  // queue is empty, and the next three go out.
  if (!_gives && !_asked.empty()) return;
  while (_asked.size() < atOnce && !_toAsk.isEmpty()) {
    const QString id = _toAsk.takeFirst();
    _asked.emplace_back(id,
                        patiently([request = _requestFor(id)] { return Http::fetch(request); }));
  }
}

QCoro::Task<std::optional<CategoryLists::List>> CategoryLists::next() {
  askAhead();
  if (_asked.empty()) co_return std::nullopt;
  // Moved out first, since pop_front() destroys the pair.
  auto [id, asked] = std::move(_asked.front());
  _asked.pop_front();
  auto answer = co_await std::move(asked);
  _gives |= answer.ok();
  co_return List{id, std::move(answer)};
}
