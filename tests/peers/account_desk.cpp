/*
 * Handles accounts and pairing for the tests by sending small HTTP requests to the running peers.
 */
#include "peers/account_desk.h"

#include <QTcpSocket>
#include <QUrl>

#include "peers/services/backend.h"

namespace {

/// Blocks, which the peers don't mind: they have their own thread.
QByteArray postTo(const Peers& peers, const QString& target, const QJsonObject& body = {}) {
  // Nothing waits for the connection, as the socket keeps what is written until it is made.
  // Reading goes on until the peers close it or a wait times out. A status other than 200 throws,
  // so callers get the body of a successful reply.
  const QUrl url(peers.address());
  const QByteArray content = jsonText(body);
  QTcpSocket socket;
  socket.connectToHost(url.host(), quint16(url.port()));
  socket.write("POST " + target.toUtf8() + " HTTP/1.1\r\nX-Token: " + Backend::token +
               "\r\nContent-Length: " + QByteArray::number(content.size()) + "\r\n\r\n" + content);
  QByteArray reply;
  while (socket.waitForReadyRead()) reply += socket.readAll();
  if (!reply.startsWith("HTTP/1.1 200"))
    throw std::runtime_error("the peers refused " + target.toStdString());
  return reply.sliced(reply.indexOf("\r\n\r\n") + 4);
}

} // namespace

// Registering has to come first, because the code that verify asks for is then fetched from the
// mail.
QString AccountDesk::open(const QString& email, const QString& password) const {
  const QString auth = Backend::root + u"/auth/"_qs;
  postTo(_peers, auth + "register", {{"email", email}, {"password", password}});
  const auto reply = postTo(_peers, auth + "verify", {{"email", email}, {"code", codeFor(email)}});
  return QJsonDocument::fromJson(reply)["token"].toString();
}

QString AccountDesk::codeFor(const QString& email) const {
  // Encoded, since a plus sign in a query may be read as a space: a+b becomes a%2Bb.
  return postTo(_peers, "/desk/mail?email=" + QUrl::toPercentEncoding(email));
}

void AccountDesk::withdrawToken(const QString& email) const {
  postTo(_peers, "/desk/withdraw?email=" + QUrl::toPercentEncoding(email));
}

void AccountDesk::sendFromPhone(const QString& code, const Peers::Source& source) const {
  postTo(_peers, "/desk/pair?c=" + code,
         {{"type", source.type},
          {"name", source.name},
          {"url", source.url},
          {"username", source.user},
          {"password", source.password},
          {"mac", source.mac}});
}
