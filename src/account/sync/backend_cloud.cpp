#include "account/sync/cloud_sync.h"
#include "backend/backend.h"
#include "base/address.h"
#include "base/worker.h"

namespace {

constexpr Millis patience = 20s;

QString pathOf(const QString& key) { return "/sync/" + Address::encoded(key); }

/// What the reply holds: nothing for a key that has no document yet.
std::optional<Json> documentIn(const HttpResponse& response) {
  auto reply = response.json();
  if (!reply || !reply->is_object()) return std::nullopt;
  Json& data = (*reply)["data"];
  return data.is_object() ? std::move(data) : Json::object();
}

QCoro::Task<Result<Json>> pull(QString key) {
  const auto response = co_await Http::fetch(Backend::request(pathOf(key), patience));
  if (!response) co_return response.failure();
  auto document = co_await inBackground([response = *response] { return documentIn(response); });
  if (!document) co_return Failure(Failure::Unreadable);
  co_return std::move(*document);
}

QCoro::Task<bool> push(QString key, Json document) {
  const auto request = co_await inBackground([key, document = std::move(document)] {
    return Backend::post(pathOf(key), {{"data", document}}, patience);
  });
  co_return (co_await Http::fetch(request)).ok();
}

} // namespace

CloudSync::Cloud backendCloud() { return {pull, push}; }
