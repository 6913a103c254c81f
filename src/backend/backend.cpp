/*
 * Turns calls of the backend into requests and its replies into plain values. A method builds its
 * request with `request` or `post`, sends it through `call`, and reads the `Reply` by status and
 * shape, so a lost connection, an error status and an unexpected body end in the method's failure
 * value. Most readers of `Reply` accept status 200 alone; methods that tell other statuses apart
 * look at `status` themselves.
 */
#include "backend/backend.h"

#include "base/address.h"
#include "base/app_info.h"
#include "base/endpoints.h"
#include "base/worker.h"

using Address::encoded;
using Address::withQuery;

namespace {

struct Reply {
  int status = 0;
  std::optional<Json> body;

  /// The body of a successful reply, when it is an object.
  std::optional<Json> object() && {
    // Moves the body out, hence the `&&`: a named reply must be given up with `std::move` and not
    // be read afterwards.
    if (status != 200 || !body || !body->is_object()) return std::nullopt;
    return std::move(body);
  }
  // The result may refer into the body, so it must not outlive the reply. The static null serves
  // replies that have nothing to refer to.
  const Json& member(const char* name) const {
    static const Json none;
    return status == 200 && body ? json::at(*body, name) : none;
  }
  // A number is told as text too, so a code of 4711 becomes "4711". Empty text counts as missing.
  std::optional<QString> text(const char* name) const {
    const QString text = json::text(member(name));
    return text.isEmpty() ? std::nullopt : std::optional(text);
  }
  // Elements of other types are skipped, not taken as a failure. The objects are copies and may
  // outlive the reply.
  std::vector<Json> objects(const char* name) const {
    std::vector<Json> objects;
    for (const Json& element : json::array(member(name)))
      if (element.is_object()) objects.push_back(element);
    return objects;
  }
};

QCoro::Task<Reply> call(HttpRequest request) {
  constexpr qsizetype largeBody = 64 * 1024;
  const auto response = co_await Http::send(std::move(request));
  // Without a response the status stays 0, which no HTTP reply has.
  if (!response) co_return Reply{};
  if (response->body.size() < largeBody) co_return Reply{response->status, response->json()};
  // Parsing 64 KiB or more could hold up the calling thread. The function gets its own copy of the
  // response to work on.
  co_return co_await inBackground(
      [response = *response] { return Reply{response.status, response.json()}; });
}

} // namespace

// Without a backend the address stays empty, and the call ends with status 0 without waiting for
// the timeout. `user` is the account's token; the program's own token goes along either way.
HttpRequest Backend::request(const QString& path, Millis timeout, const QString& user) {
  const Endpoints endpoints = Endpoints::get();
  HttpRequest request{
      .url = endpoints.hasBackend() ? endpoints.backend + path : QString(),
      .headers = {{"X-Token", endpoints.token.toUtf8()}, {"Content-Type", "application/json"}},
      .timeout = timeout,
      .backendRoots = true};
  if (!user.isEmpty()) request.headers.append({"X-User", user.toUtf8()});
  return request;
}

HttpRequest Backend::post(const QString& path, const Json& body, Millis timeout,
                          const QString& user) {
  HttpRequest post = request(path, timeout, user);
  post.method = "POST";
  // An argument of `{}` arrives here as null and sends no body, as in `pairNew`. An empty object
  // would be sent as "{}".
  if (!body.is_null()) post.body = json::bytes(body);
  return post;
}

// The coroutines here take their arguments by value, as a reference could be dead once they
// resume. The outcome of this one is dropped.
QCoro::Task<> Backend::accountLang(QString token, QString lang) {
  co_await call(post("/account/lang", {{"lang", lang}}, 15s, token));
}

QCoro::Task<std::optional<Json>> Backend::me(QString token) {
  co_return (co_await call(request("/auth/me", 15s, token))).object();
}

// Keeps the status and the object of a refusal as well, since the reason stands there: a 403 with
// {"why":"unverified"} comes through whole. A body that is no object, such as an HTML error page,
// becomes an empty one.
QCoro::Task<AuthResult> Backend::authPost(QString action, Json body) {
  const Reply reply = co_await call(post("/auth/" + encoded(action), body, 30s));
  co_return AuthResult{reply.status, json::object(reply.body.value_or(Json()))};
}

QCoro::Task<std::optional<QString>> Backend::betaRequest(QString token) {
  co_return (co_await call(post("/auth/beta-request", {}, 15s, token))).text("beta_request");
}

QCoro::Task<std::optional<QString>> Backend::uploadAvatar(QString token, QByteArray png) {
  const Json body = {{"png", png.toBase64().toStdString()}};
  const auto url = (co_await call(post("/avatar/upload", body, 30s, token))).text("url");
  // An address with another scheme counts as a failure, even in a successful reply.
  co_return url && url->startsWith("https://") ? url : std::nullopt;
}

QCoro::Task<std::optional<QString>> Backend::pairNew() {
  co_return (co_await call(post("/pair/new", {}, 10s))).text("code");
}

QCoro::Task<std::optional<Json>> Backend::pairPoll(QString code) {
  Reply reply = co_await call(request("/pair/" + encoded(code), 10s));
  // Has to come before `member`, which finds nothing in a reply other than 200 and would make an
  // expired code look like one that isn't ready.
  if (reply.status == 404) co_return std::make_optional(Json{{"expired", true}});
  // "Not ready yet" and a failed request both give none, so the caller can't tell them apart.
  co_return json::boolean(reply.member("ready")) ? std::move(reply).object() : std::nullopt;
}

QCoro::Task<std::optional<Json>> Backend::stalkerCatalog(QString portal, QString mac,
                                                         QString kind) {
  const QString path =
      withQuery("/stalker/catalog", {{"portal", portal}, {"mac", mac}, {"kind", kind}});
  co_return (co_await call(request(path, 90s))).object();
}

QCoro::Task<std::optional<QString>> Backend::trailer(QString query, QString lang, QString kind) {
  const QString path = withQuery("/trailer", {{"q", query}, {"kind", kind}, {"lang", lang}});
  co_return (co_await call(request(path, 40s))).text("url");
}

QCoro::Task<Json> Backend::ratings(QStringList titles) {
  const QString path = withQuery("/ratings", {{"titles", titles.join(u',')}});
  co_return (co_await call(request(path, 20s))).object().value_or(Json::object());
}

QCoro::Task<std::optional<Json>> Backend::submitRating(QString profile, QString title, int stars) {
  const Json body = {{"profile", profile}, {"title", title}, {"stars", stars}};
  Reply reply = co_await call(post("/rating", body, 20s));
  // `object` would turn this into none like other failures, so the 401 is passed on in an object
  // made here.
  if (reply.status == 401) co_return std::make_optional(Json{{"status", 401}});
  co_return std::move(reply).object();
}

QCoro::Task<std::optional<QString>> Backend::aiChat(Json messages, int maxTokens,
                                                    double temperature) {
  const Json body = {
      {"messages", messages}, {"max_tokens", maxTokens}, {"temperature", temperature}};
  co_return (co_await call(post("/ai/chat", body, 60s))).text("content");
}

// A failed request gives the same empty list as an empty inbox.
QCoro::Task<std::vector<Json>> Backend::recoInbox(QString token) {
  co_return (co_await call(request("/reco/inbox", 20s, token))).objects("recos");
}

QCoro::Task<bool> Backend::recoSend(QString token, Json payload) {
  co_return (co_await call(post("/reco/send", payload, 20s, token))).status == 200;
}

QCoro::Task<> Backend::recoDismiss(QString token, qint64 id) {
  co_await call(post("/reco/dismiss", {{"id", id}}, 20s, token));
}

QCoro::Task<std::vector<Json>> Backend::myTickets(QString token) {
  co_return (co_await call(request("/tickets", 20s, token))).objects("tickets");
}

QCoro::Task<std::optional<qint64>> Backend::createTicket(QString subject, QString body,
                                                         QString kind, QString appVersion,
                                                         QString token) {
  const Json ticket = {{"subject", subject},
                       {"body", body},
                       {"kind", kind},
                       {"app_version", appVersion},
                       {"platform", AppInfo::platform}};
  const Reply reply = co_await call(post("/tickets", ticket, 20s, token));
  const Json& id = reply.member("id");
  // The number must be a JSON integer; "12" in quotes gives none.
  co_return id.is_number_integer() ? json::integer(id) : std::nullopt;
}

QCoro::Task<std::optional<QString>> Backend::replyTicket(qint64 id, QString body, QString token) {
  const QString path = u"/tickets/%1/message"_qs.arg(id);
  const int status = (co_await call(post(path, {{"body", body}}, 20s, token))).status;
  // The reverse of the other calls: none means success and a text names the failure. No answer,
  // with status 0, ends as "error".
  if (status == 200) co_return std::nullopt;
  co_return status == 429 ? u"toomany"_qs : u"error"_qs;
}

QCoro::Task<std::vector<Json>> Backend::changelog(QString lang) {
  co_return (co_await call(request("/changelog/" + encoded(lang), 15s))).objects("versions");
}
