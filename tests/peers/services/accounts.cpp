/*
 * Plays the backend's sign-up, login, password reset and profile calls, and a desk that shows the
 * last mailed code or withdraws a token. Users lie in `_users` under their lower-case address;
 * registering mails a code, which `verify` or `reset` must bring back before the account counts as
 * verified. Wrong passwords and codes are counted in `attempt`, which locks the address. Other
 * requests are left unanswered, and `Backend` answers all that lies under its root, so this
 * service has to be asked before it.
 */
#include "peers/services/accounts.h"

#include <QCryptographicHash>
#include <QImage>
#include <QUuid>
#include <cstdio>

#include "base/clock.h"

namespace {

constexpr int shortestPassword = 6;

QString newToken() { return QUuid::createUuid().toString(QUuid::Id128); }

// The key follows from the token alone, so devices with the same token share one document, and a
// new token means a new key.
QString syncKeyOf(const QString& token) {
  return "tacct_" +
         QCryptographicHash::hash(token.toUtf8(), QCryptographicHash::Sha256).toHex().first(24);
}

} // namespace

std::optional<ServedReply> Accounts::answer(const ServedRequest& request, HttpCall&) {
  if (request.path() == "/desk/mail" || request.path() == "/desk/withdraw")
    return atTheDesk(request.path(), request.query("email"));
  if (!request.target.startsWith(Backend::root) || !Backend::admits(request)) return std::nullopt;

  const auto path = request.path().sliced(qsizetype(qstrlen(Backend::root)));
  // Everything after the second slash is the key. Without this check a device with a withdrawn
  // token could go on reading and writing its old document.
  if (path.startsWith("/sync/") && _withdrawnKeys.contains(path.section(u'/', 2)))
    return ServedReply::empty(401);
  if (path == "/auth/me" || path == "/auth/beta-request" || path == "/avatar/upload")
    return ofSignedIn(path, request);
  if (!path.startsWith("/auth/")) return std::nullopt;
  if (request.method != "POST") return ServedReply::empty(405);
  return authenticate(path.section(u'/', 2), QJsonDocument::fromJson(request.body).object());
}

ServedReply Accounts::ofSignedIn(const QString& path, const ServedRequest& request) {
  const auto user = std::find_if(_users.begin(), _users.end(), [&](const User& any) {
    return any.isVerified && any.token == request.header("X-User");
  });
  if (user == _users.end()) return ServedReply::empty(401);
  if (request.method != (path == "/auth/me" ? "GET" : "POST")) return ServedReply::empty(405);

  if (path == "/avatar/upload") {
    const QString png = QJsonDocument::fromJson(request.body)["png"].toString();
    // Bad base64 or another format ends as a null picture. The longer side may have 512 pixels,
    // not 513.
    const QImage picture = QImage::fromData(QByteArray::fromBase64(png.toLatin1()), "PNG");
    if (picture.isNull() || std::max(picture.width(), picture.height()) > 512)
      return ServedReply::empty(400);
    // Only the picture proxy is asked for it, which paints a face in its place.
    return jsonReply(
        {{"url", QString(_address).replace("http:", "https:") + "/pictures/face/own.png"}});
  }
  if (path == "/auth/beta-request") user->beta = "pending";
  return jsonReply({{"email", user->email}, {"beta_request", user->beta}});
}

ServedReply Accounts::signUp(const QString& email, const QString& password) {
  if (password.size() < shortestPassword) return ServedReply::empty(400);
  if (_users.value(email).isVerified) return ServedReply::empty(409);
  // An address that was never verified may register again: the whole entry is replaced, with a new
  // password and token. The assignment yields the stored user, so the code that `mail` draws is
  // kept in `_users`.
  mail(_users[email] = {.email = email, .password = password, .token = newToken()});
  return jsonReply({{"needs_verification", true}});
}

ServedReply Accounts::authenticate(const QString& action, const QJsonObject& body) {
  const QString email = body["email"].toString().toLower();
  if (email.count(u'@') != 1 || !email.section(u'@', 1).contains(u'.') || email.contains(u' '))
    return ServedReply::empty(400);
  if (action == "register") return signUp(email, body["password"].toString());

  const auto user = _users.find(email);
  const bool sendsMail = action == "resend" || action == "request-reset";
  // For an unknown address the reply is the same as after a real mail, so it doesn't tell whether
  // the account exists.
  if (user == _users.end()) return sendsMail ? jsonReply({}) : ServedReply::empty(401);
  if (Clock::steady() < user->lockedUntil) return ServedReply::empty(429);
  if (sendsMail) {
    mail(*user);
    return jsonReply({});
  }
  if (action == "login") {
    const bool isRight = body["password"] == user->password;
    // The right password for an unverified address goes on to a fresh code and 403; a wrong one
    // counts as a failure either way.
    if (!isRight || user->isVerified) return attempt(*user, isRight);
    mail(*user);
    return ServedReply::empty(403);
  }
  if (action != "verify" && action != "reset") return ServedReply::empty(404);

  const QString password = action == "reset" ? body["new_password"].toString() : user->password;
  if (password.size() < shortestPassword) return ServedReply::empty(400);
  // A used code is left empty, and without the first check an empty code in the request would
  // match it. The password's length is checked before, so a short one costs neither the code nor
  // an attempt.
  if (user->code.isEmpty() || body["code"] != user->code) return attempt(*user, false);
  user->code.clear();
  user->password = password;
  user->isVerified = true;
  return attempt(*user, true);
}

ServedReply Accounts::atTheDesk(const QString& path, const QString& email) {
  const auto user = _users.find(email.toLower());
  if (user == _users.end()) return ServedReply::empty(404);
  if (path == "/desk/mail") return ServedReply::of("text/plain", user->code.toUtf8());

  // The order matters: the exchange hands out the old token, whose key is noted as withdrawn, and
  // the next line copies the document from that key to the new token's. So the account keeps its
  // data while the old key is refused.
  _withdrawnKeys << syncKeyOf(std::exchange(user->token, newToken()));
  _backend.setDocument(syncKeyOf(user->token), _backend.document(_withdrawnKeys.last()));
  return ServedReply::empty(200);
}

ServedReply Accounts::attempt(User& user, bool isRight) {
  user.failures = isRight ? 0 : user.failures + 1;
  if (isRight) return jsonReply({{"token", user.token}, {"email", user.email}});
  // The count survives the lock, so without a success the address is locked at the fifth failure
  // and again at the tenth. The fifth itself still gets 401; 429 comes from the next request on.
  if (user.failures % 5 == 0) user.lockedUntil = Clock::steady() + 60s;
  return ServedReply::empty(401);
}

void Accounts::mail(User& user) {
  // Nothing is random: the first mail has 371829, the second 643658, and the fourth wraps round to
  // 287316. A new code replaces the one before, which then no longer works.
  user.code = QString::number(100'000 + (++_mails * 271'829) % 900'000);
  std::printf("Mail to %s: your code is %s\n", qUtf8Printable(user.email),
              qUtf8Printable(user.code));
  // Into a pipe or a file, output is buffered, and the code would show up late.
  std::fflush(stdout);
}
