/*
 * Serves release notes and support tickets, with the tickets of all users kept in one list in
 * memory. Changelog paths come first and need no user. For the rest, a request that isn't a POST
 * lists the caller's own tickets, and a POST opens a ticket or adds a message to one.
 */
#include "peers/services/help_desk.h"

namespace {

QJsonObject message(const char* from, const QString& body) {
  return {{"from", from}, {"body", body}};
}

ServedReply changelog(bool inFrench) {
  const auto notes = inFrench ? QJsonArray{"Films et séries, avec reprise.", "Un zapping plus vif."}
                              : QJsonArray{"Films and series, with resume.", "Quicker zapping."};
  const QJsonArray first{inFrench ? "La télévision en direct." : "Live television."};
  return jsonReply(
      {{"versions",
        QJsonArray{QJsonObject{{"version", "1.0.0"}, {"date", "2026-03-07"}, {"notes", notes}},
                   QJsonObject{{"version", "0.9.0"}, {"date", "2026-01-15"}, {"notes", first}}}}});
}

} // namespace

ServedReply HelpDesk::reply(const QString& path, const ServedRequest& request) {
  if (path.startsWith("/changelog")) return changelog(path.endsWith("/fr"));
  const QByteArray user = request.header("X-User");
  if (request.method != "POST")
    return user.isEmpty() ? ServedReply::empty(401) : jsonReply({{"tickets", ticketsOf(user)}});

  const auto sent = QJsonDocument::fromJson(request.body).object();
  const QString body = sent["body"].toString();
  if (body.isEmpty()) return ServedReply::empty(400);
  if (path == "/tickets") {
    if (sent["subject"].toString().isEmpty()) return ServedReply::empty(400);
    _tickets.append(
        {user,
         sent["subject"].toString(),
         {message("user", body), message("support", "Thank you, we are looking into it.")}});
    return jsonReply({{"id", _tickets.size()}});
  }
  const int place = path.section(u'/', 2, 2).toInt() - 1;
  // A number that isn't there or doesn't parse gives a default ticket, whose user is empty. The
  // test for an empty caller has to stand beside it, or a request without a user would match that
  // ticket and index out of range below.
  if (user.isEmpty() || _tickets.value(place).user != user) return ServedReply::empty(403);
  QJsonArray& messages = _tickets[place].messages;
  // A ticket starts with two messages, so two replies bring it to four and the next is refused.
  if (messages.size() >= 4) return ServedReply::empty(429);
  messages << message("user", body);
  return jsonReply({});
}

QJsonArray HelpDesk::ticketsOf(const QByteArray& user) const {
  QJsonArray own;
  for (int id = 0; const Ticket& ticket : _tickets) {
    // Counted before the filter, since the number is the place among everybody's tickets.
    ++id;
    if (ticket.user != user) continue;
    own.prepend(QJsonObject{{"id", id},
                            {"subject", ticket.subject},
                            {"status", ticket.messages.size() > 2 ? "open" : "answered"},
                            {"messages", ticket.messages}});
  }
  return own;
}
