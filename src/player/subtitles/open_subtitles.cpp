#include "player/subtitles/open_subtitles.h"

#include "base/address.h"
#include "base/endpoints.h"
#include "store/store.h"

namespace {

const std::pair<QByteArray, QByteArray> userAgent{"User-Agent", "Tavlo v1.1"};

HttpRequest callOf(const OpenSubtitles& client, const QString& path, const Json& body = {}) {
  return {.url = Endpoints::get().subtitles + u"/api/v1/"_qs + path,
          .method = body.is_null() ? "GET" : "POST",
          .headers = {{"Api-Key", client.apiKey.toUtf8()},
                      {"Content-Type", "application/json"},
                      userAgent},
          .body = body.is_null() ? QByteArray() : json::bytes(body),
          .timeout = 15s};
}

/// Null after a failure.
QCoro::Task<Json> replyTo(HttpRequest request) {
  const auto reply = co_await Http::fetch(request);
  co_return reply ? reply->json().value_or(Json()) : Json();
}

QCoro::Task<QList<SubResult>> resultsOf(HttpRequest search) {
  co_return OpenSubtitles::resultsIn(co_await replyTo(search));
}

QCoro::Task<std::optional<QByteArray>> fetchFile(OpenSubtitles client, qint64 fileId) {
  const Json login{{"username", client.username}, {"password", client.password}};
  const QString token =
      json::text(json::at(co_await replyTo(callOf(client, "login", login)), "token"));
  if (token.isEmpty()) co_return std::nullopt;

  HttpRequest order = callOf(client, "download", {{"file_id", fileId}});
  order.headers.append({"Authorization", "Bearer " + token.toUtf8()});
  const QString link = json::text(json::at(co_await replyTo(order), "link"));
  if (!Address::isHttp(link)) co_return std::nullopt;

  const auto file = co_await Http::fetch({.url = link, .headers = {userAgent}, .timeout = 20s});
  co_return file ? std::optional(file->body) : std::nullopt;
}

} // namespace

OpenSubtitles OpenSubtitles::fromSettings() {
  const Settings& settings = Store::get().settings();
  return {settings.get(setting::osKey), settings.get(setting::osUser),
          settings.get(setting::osPass)};
}

bool OpenSubtitles::isConfigured() const {
  return !apiKey.isEmpty() && !username.isEmpty() && !password.isEmpty() &&
         !Endpoints::get().subtitles.isEmpty();
}

QCoro::Task<QList<SubResult>> OpenSubtitles::search(const QString& query,
                                                    const QString& languages) const {
  return resultsOf(
      callOf(*this, Address::withQuery("subtitles", {{"query", query}, {"languages", languages}})));
}

QCoro::Task<std::optional<QByteArray>> OpenSubtitles::download(qint64 fileId) const {
  return fetchFile(*this, fileId);
}

QList<SubResult> OpenSubtitles::resultsIn(const Json& reply) {
  QList<SubResult> results;
  for (const Json& entry : json::array(json::at(reply, "data"))) {
    const Json& about = json::at(entry, "attributes");
    const Json& files = json::array(json::at(about, "files"));
    const auto fileId = files.empty() ? std::nullopt : json::integer(json::at(files[0], "file_id"));
    if (!fileId) continue;
    const QString language = json::text(json::at(about, "language"));
    const QString feature = json::text(json::at(json::at(about, "feature_details"), "title"));
    const QString release = json::text(json::at(about, "release"), feature);
    results.append({language.toUpper() + (release.isEmpty() ? QString() : u" · "_qs + release),
                    *fileId, language});
    if (results.size() == 20) break;
  }
  return results;
}
