#pragma once

#include "base/http.h"
#include "media/media_item.h"

#include <deque>

/// A panel's list of one kind, category by category: some panels give it in no other way. A few are
/// asked for at a time, and no more until one of them has come: the panel may be down. Where it is
/// asked too often, it gets its pause.
class CategoryLists {
public:
  using RequestFor = std::function<HttpRequest(const QString& categoryId)>;
  struct List {
    QString categoryId;
    Result<HttpResponse> answer;
  };

  CategoryLists(const QList<Category>& categories, RequestFor requestFor);

  /// In the order of the categories; none at the end.
  QCoro::Task<std::optional<List>> next();

  /// Whether the panel merely can't give this one list: then the others are worth having. Else it
  /// is away, or gives nothing at all.
  static bool isOfOneList(const Failure& failure);

private:
  void askAhead();

  const RequestFor _requestFor;
  QStringList _toAsk;
  std::deque<std::pair<QString, QCoro::Task<Result<HttpResponse>>>> _asked;
  bool _gives = false;
};
