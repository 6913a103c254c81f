/*
 * Sends one request to the backend's proxy and sorts the outcome into a failure, no body or a
 * body.
 */
#include "metadata/movie_proxy.h"

#include "backend/backend.h"

QCoro::Task<Result<std::optional<Json>>> askMovieProxy(QString path, Address::Query query,
                                                       Millis timeout) {
  HttpRequest request = Backend::request(Address::withQuery(path, query), timeout);
  if (request.url.isEmpty()) co_return Failure(Failure::Unreachable);
  // Of the headers that the backend's request brings, the proxy gets X-Token alone.
  request.headers.removeIf([](const auto& header) { return header.first != "X-Token"; });

  const auto response = co_await Http::send(std::move(request));
  if (!response) co_return response.failure();
  // Tested before the body, so that callers can tell a passing trouble from "not found".
  if (response->status == 429 || response->status >= 500)
    co_return Failure::ofStatus(response->status);
  std::optional<Json> body;
  if (response->status == 200) body.emplace(response->json().value_or(Json()));
  co_return body;
}
