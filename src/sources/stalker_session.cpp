#include "sources/stalker_session.h"

#include "base/pattern.h"
#include "sources/provider_wire.h"

namespace {

constexpr Millis truce = 5min;

/// Most portals say nothing at all to a session that is over, or to a device that they don't know.
/// The original denies access to a blocked account.
bool tokenRejected(const HttpResponse& response) {
  if (response.status != 200) return response.status == 401 || response.status == 403;
  if (response.body.size() >= 300) return false;
  const QByteArray words = response.body.trimmed().toLower();
  return words.isEmpty() || words.contains("authorization failed") ||
         words.startsWith("access denied");
}

/// Of the failures of several addresses, the one that says most about the portal.
const Failure& moreTelling(const Failure& one, const Failure& other) {
  const auto rank = [](const Failure& failure) -> ptrdiff_t {
    if (failure.kind == Failure::Refused && failure.status == 0)
      return -1; // the portal's own word, not its web server's
    // Where one address wasn't reached, the others' 404 says nothing: the network has come back
    // between the two.
    constexpr std::array order{Failure::Untrusted,  Failure::Moved,       Failure::Refused,
                               Failure::Limited,    Failure::Server,      Failure::Timeout,
                               Failure::Unreadable, Failure::Unreachable, Failure::NotFound,
                               Failure::Other};
    return std::ranges::find(order, failure.kind) - order.begin();
  };
  return rank(one) <= rank(other) ? one : other;
}

/// Empty when it is still the host that was asked.
QString newAddressIn(const HttpResponse& response, const QString& asked) {
  const QUrl now(response.url);
  if (now.host() == QUrl(asked).host()) return {};
  const QString scheme = now.scheme() == u"https" ? u"https://"_qs : QString();
  return scheme + now.authority().section(u'@', -1);
}

/// A token goes into a header line, where a provider's text must not begin another.
QString tokenOf(const Json& js) {
  static const Pattern printable(u"^[ -~]+$");
  const Json& token = json::at(js, "token");
  return token.is_string() && printable.test(json::text(token)) ? json::text(token) : QString();
}

} // namespace

StalkerSession::StalkerSession(const Source& source)
    : _base(stalkerBase(source.url)), _mac(normMac(source.mac)) {}

QString StalkerSession::stalkerBase(const QString& address) {
  static const Pattern parts(u"^([^/?#]*//[^/?#]*)([^?#]*)");
  static const Pattern ownPage(
      uR"((/stalker_portal|/c|/index\.html|/portal\.php|/player_api\.php)+$)", Pattern::IgnoreCase);
  const QString trimmed = address.trimmed();
  const QString whole = trimmed.contains(u"://") ? trimmed : u"http://"_qs + trimmed;
  const Match found = parts.match(whole);
  return Source::cleanUrl(found.text(1) + ownPage.replaced(Source::cleanUrl(found.text(2)), u""));
}

QString StalkerSession::normMac(const QString& mac) {
  static const Pattern notHex(u"[^0-9A-Fa-f]");
  const QString digits = notHex.replaced(mac, u"");
  if (digits.size() != 12) return mac.trimmed().toUpper();
  return QString::fromLatin1(QByteArray::fromHex(digits.toLatin1()).toHex(':').toUpper());
}

HttpHeaders StalkerSession::headers() const {
  HttpHeaders headers{
      {"User-Agent", "Mozilla/5.0 (QtEmbedded; U; Linux; C) AppleWebKit/533.3 (KHTML, like Gecko) "
                     "MAG200 stbapp ver: 2 rev: 250 Safari/533.3"},
      {"Referer", _base.toUtf8() + "/c/"},
      {"Accept", "*/*"},
      {"X-User-Agent", "Model: MAG250; Link: WiFi"},
      {"Cookie",
       "mac=" + Address::encoded(_mac).toLatin1() + "; stb_lang=en; timezone=Europe/Paris"}};
  if (!_token.isEmpty()) headers.append({"Authorization", "Bearer " + _token.toLatin1()});
  return headers;
}

QCoro::Task<Result<>> StalkerSession::connect() {
  if (!_token.isEmpty() && !_connecting.isRunning()) co_return Result<>();
  co_return co_await _connecting.run([this] { return findPortal(); });
}

QCoro::Task<Result<>> StalkerSession::findPortal() {
  QStringList addresses;
  for (const char* path : {"/server/load.php", "/c/portal.php", "/portal.php",
                           "/stalker_portal/server/load.php", "/stalker_portal/portal.php"})
    addresses << _base + QLatin1String(path);
  if (addresses.removeOne(_api)) addresses.prepend(_api); // somebody waits for a channel
  const Address::Query handshake{
      {"type", "stb"}, {"action", "handshake"}, {"token", ""}, {"prehash", "0"}};
  const Address::Query profile{
      {"type", "stb"},        {"action", "get_profile"}, {"hd", "1"},
      {"stb_type", "MAG250"}, {"client_type", "STB"},    {"image_version", "218"},
      {"video_out", "hdmi"},  {"num_banks", "2"},        {"hw_version", "1.7-BD-00"}};
  Failure failure(Failure::Other);
  int tried = 0;
  for (const QString& address : addresses + addresses) {
    // Asking them all again brings back a portal that stumbled, but none that has moved.
    if (tried++ == addresses.size() && failure.kind == Failure::Moved) break;
    const auto reply = co_await call(address, handshake, {1, 8s}, OnRejection::TryAgain);
    _token = reply ? tokenOf(*reply) : QString();
    if (_token.isEmpty()) {
      failure = moreTelling(reply ? Failure(Failure::Unreadable) : reply.failure(), failure);
      continue;
    }
    _api = address;
    // Portals take this call as the end of the login; its answer tells nothing that is needed.
    std::ignore = co_await call(_api, profile, {3, 25s}, OnRejection::TryAgain);
    co_return Result<>();
  }
  co_return failure;
}

QCoro::Task<Result<Json>> StalkerSession::get(Address::Query parameters, Patience patience,
                                              Asker asker) {
  if (const auto opened = co_await connect(); !opened) co_return opened.failure();
  // Another television that is used in the same second may take the new session, too.
  for (int renewals = 0; renewals < 2; ++renewals) {
    const QString token = _token;
    auto reply = co_await call(_api, parameters, patience, OnRejection::GiveUp);
    if (reply || reply.failure().kind != Failure::Refused) co_return reply;

    const Address::Query answeredByAll{{"type", "itv"}, {"action", "get_genres"}};
    if (_token == token && co_await call(_api, answeredByAll, {1, 8s}, OnRejection::GiveUp))
      co_return Failure(Failure::NotFound);
    if (const auto renewed = co_await renew(token, asker); !renewed) co_return renewed.failure();
  }
  co_return co_await call(_api, parameters, patience, OnRejection::TryAgain);
}

QCoro::Task<Result<>> StalkerSession::renew(QString lostToken, Asker asker) {
  const auto isTruce = [this] { return _renewedAt && Clock::steady() - *_renewedAt < truce; };
  while (asker == Asker::Program && _token == lostToken && isTruce()) co_await delay(5s);
  // Another call may have renewed it meanwhile, and a second handshake would end that session.
  if (_token == lostToken && !_connecting.isRunning()) {
    _token.clear();
    _renewedAt = Clock::steady();
  }
  co_return co_await connect();
}

QCoro::Task<Result<Json>> StalkerSession::call(QString api, Address::Query parameters,
                                               Patience patience, OnRejection onRejection) {
  parameters.emplaceBack("JsHttpRequest", "1-xml");
  const QString url = api + u'?' + formQuery(parameters);
  Failure failure(Failure::Unreachable);
  for (int attempt = 1; attempt <= patience.tries; ++attempt) {
    auto response = co_await Http::send(
        {.url = url, .headers = headers(), .timeout = patience.timeout, .mostBytes = largestList});
    // Another host gets no MAC address, and so it turns everybody away.
    const QString newAddress = response ? newAddressIn(*response, url) : QString();
    const auto refusal = [&] {
      return newAddress.isEmpty() ? Failure(Failure::Refused) : Failure(Failure::Moved, newAddress);
    };
    if (response && tokenRejected(*response) &&
        (response->status == 200 || onRejection == OnRejection::GiveUp))
      co_return refusal();
    if (response && response->status == 200) {
      auto reply = co_await decodeBody(std::move(*response));
      if (!reply || !reply->is_object()) co_return Failure(Failure::Unreadable);
      if (isExcuse(*reply)) co_return excused();
      Json& js = (*reply)["js"];
      if (!newAddress.isEmpty() && _token.isEmpty() && tokenOf(js).isEmpty()) co_return refusal();
      co_return std::move(js);
    }
    failure = response ? failureOf(*response) : response.failure();
    if (failure.kind == Failure::Refused && failure.status == 0) failure = refusal();
    co_await delay(attempt * 600ms);
  }
  co_return failure;
}
