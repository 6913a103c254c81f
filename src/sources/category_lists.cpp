#include "sources/category_lists.h"

#include "base/retry_pauses.h"

namespace {

constexpr size_t atOnce = 3;
constexpr int mostTries = 5;

QCoro::Task<Result<HttpResponse>> fetchPatiently(HttpRequest request) {
  RetryPauses pauses(5s);
  for (int tries = 1;; ++tries) {
    auto answer = co_await Http::fetch(request);
    const bool isTooOften = !answer && answer.failure().kind == Failure::Limited;
    if (!isTooOften || tries == mostTries) co_return answer;
    co_await delay(pauses.next());
  }
}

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
  if (!_gives && !_asked.empty()) return;
  while (_asked.size() < atOnce && !_toAsk.isEmpty()) {
    const QString id = _toAsk.takeFirst();
    _asked.emplace_back(id, fetchPatiently(_requestFor(id)));
  }
}

QCoro::Task<std::optional<CategoryLists::List>> CategoryLists::next() {
  askAhead();
  if (_asked.empty()) co_return std::nullopt;
  auto [id, asked] = std::move(_asked.front());
  _asked.pop_front();
  auto answer = co_await std::move(asked);
  _gives |= answer.ok();
  co_return List{id, std::move(answer)};
}
