/*
 * Answers every path under the backend's root: the version, a health check, the documents kept by
 * sync key, and reports that are checked for form and then dropped. `Accounts` uses the same
 * documents when it moves an account to a new token.
 */
#include "peers/services/backend.h"

#include <nlohmann/json.hpp>

namespace {

const QString syncPath = "/sync/";

/// No newer build exists.
ServedReply version() {
  return jsonReply({{"url", "https://downloads.invalid/tavlo-1.0.0.zip"},
                    {"build", 1},
                    {"version", "1.0.0"},
                    {"mandatory", false},
                    {"relay", false}});
}

} // namespace

std::optional<ServedReply> Backend::answer(const ServedRequest& request, HttpCall&) {
  if (!request.target.startsWith(root)) return std::nullopt;
  const auto path = request.path().sliced(qsizetype(qstrlen(root)));
  // This comes before the token check, so the version can be read without a token.
  if (path == "/app/version") return version();
  if (!admits(request)) return ServedReply::empty(403);
  return request.method == "POST" ? post(path, request) : get(path);
}

ServedReply Backend::get(const QString& path) const {
  if (path == "/health") return jsonReply({{"ok", true}});
  if (!path.startsWith(syncPath)) return ServedReply::empty(404);
  const auto stored = document(path.sliced(syncPath.size()));
  // The stored text is put in as it is, so `setDocument` must be given valid JSON. An unknown key
  // gives {"data":{}}.
  return ServedReply::of("application/json", "{\"data\":" + stored + '}');
}

ServedReply Backend::post(const QString& path, const ServedRequest& request) {
  const bool isSync = path.startsWith(syncPath);
  const QStringList reports{"/event", "/crash", "/metrics/usage", "/account/lang"};
  if (!isSync && !reports.contains(path)) return ServedReply::empty(404);
  if (path == "/account/lang" && request.header("X-User").isEmpty()) return ServedReply::empty(401);

  // Not Qt's JSON, which would sort the members of a stored document.
  const auto body = nlohmann::ordered_json::parse(request.body.toStdString(), nullptr, false);
  // With `false` the parser doesn't throw on broken text but returns a discarded value, which is
  // no object and so gets 400.
  if (!body.is_object() || (isSync && !body.contains("data"))) return ServedReply::empty(400);
  if (isSync) {
    setDocument(path.sliced(syncPath.size()), QByteArray::fromStdString(body["data"].dump()));
  }
  return jsonReply({});
}
