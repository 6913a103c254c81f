#pragma once

#include "peers/services/backend.h"

/// A service that lies on the backend, and wants its access token.
class BackendService : public Service {
public:
  /// It answers the paths that begin with one of these, as "/tmdb/".
  explicit BackendService(QStringList prefixes) : _prefixes(std::move(prefixes)) {}

  std::optional<ServedReply> answer(const ServedRequest& request, HttpCall&) final {
    if (!request.target.startsWith(Backend::root)) return std::nullopt;
    const auto path = request.path().sliced(qsizetype(qstrlen(Backend::root)));
    const auto begins = [&path](const QString& prefix) { return path.startsWith(prefix); };
    if (std::ranges::none_of(_prefixes, begins)) return std::nullopt;
    return Backend::admits(request) ? reply(path, request) : ServedReply::empty(403);
  }

private:
  virtual ServedReply reply(const QString& path, const ServedRequest& request) = 0;

  QStringList _prefixes;
};
