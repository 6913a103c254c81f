/*
 * Keeps a list of recommendations for each address: sending appends to the receiver's, while
 * reading and dismissing work on that of the user named in "X-User".
 */
#include "peers/services/reco_inboxes.h"

#include <QJsonArray>

ServedReply RecoInboxes::reply(const QString& path, const ServedRequest& request) {
  const QString user = request.header("X-User");
  if (user.isEmpty()) return ServedReply::empty(401);
  const QString own = user.toLower() + "@example.com";
  if (path == "/reco/inbox") {
    QJsonArray recos;
    for (const QJsonObject& reco : _inboxes.value(own)) recos << reco;
    return jsonReply({{"recos", recos}});
  }
  if (request.method != "POST") return ServedReply::empty(404);
  QJsonObject body = QJsonDocument::fromJson(request.body).object();
  if (path == "/reco/dismiss") {
    _inboxes[own].removeIf([&](const QJsonObject& it) { return it["id"] == body.value("id"); });
  } else if (path == "/reco/send" && body.contains("to") && body.contains("title")) {
    // Replaces an id that the sender may have given, so dismissing finds just one.
    body["id"] = ++_lastId;
    // `take` also removes the address from what is stored.
    const QString to = body.take("to").toString();
    _inboxes[to] << body;
  } else {
    return ServedReply::empty(400);
  }
  return jsonReply({{"ok", true}});
}
