/*
 * Sends messages to the makers, and shows the user's tickets with a draft reply on each. Sending
 * and replying share one flag, so one goes out at a time, and both reload the tickets after
 * success. Two turns are used: one tells a send whether it may still touch the object, the other
 * lets a newer load replace an older.
 */
#include "settings/help/support.h"

#include "backend/backend.h"
#include "base/app_log.h"
#include "diagnostics/telemetry.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/i18n.h"

namespace {

QString statusText(const QString& status) {
  if (status == u"open") return I18n::l("Ouvert", "Still open");
  if (status == u"answered") return I18n::l("Répondu", "Answered");
  if (status == u"closed") return I18n::l("Fermé", "Closed");
  // A status unknown here is shown as the backend wrote it.
  return status;
}

/// Follows a bug's text. It is for the makers: the user's own view of the ticket leaves it out.
const auto journalMark = u"\n\n--- journal ---\n"_qs;

TicketRow ticketOf(const Json& ticket) {
  TicketRow row{.id = json::integer(json::at(ticket, "id")).value_or(0),
                .subject = json::text(json::at(ticket, "subject")),
                .status = statusText(json::text(json::at(ticket, "status")))};
  // section() keeps what stands before the first mark, or the whole body if there is none.
  for (const Json& message : json::array(json::at(ticket, "messages")))
    row.messages << QVariant::fromValue(
        TicketMessage{json::text(json::at(message, "from")) == u"user",
                      json::text(json::at(message, "body")).section(journalMark, 0, 0)});
  return row;
}

void tellNotSent() {
  showToast(I18n::l("Envoi impossible pour le moment. Réessaie plus tard.",
                    "Could not send right now. Try again later."));
}

} // namespace

void Support::setToken(const QString& token) {
  _token = token;
  emit changed();
  // Does nothing when the token is empty, and the tickets shown stay.
  detach(loadTickets());
}

void Support::send() {
  if (_subject.trimmed().isEmpty() || _text.trimmed().isEmpty())
    showToast(I18n::l("Écris un sujet et un message.", "Write a subject and a message."));
  else if (!_sending)
    detach(create());
}

void Support::setDraft(int row, const QString& text) {
  TicketRow ticket = _tickets.at(row);
  ticket.draft = text;
  _tickets.update(row, std::move(ticket));
}

void Support::reply(int row) {
  // The ticket is passed by value, so the answer keeps its text even if the rows are replaced
  // meanwhile.
  if (!_sending && !_tickets.at(row).draft.trimmed().isEmpty()) detach(answer(_tickets.at(row)));
}

QCoro::Task<> Support::create() {
  const auto alive = _life.now();
  // Put together before the wait, so later typing doesn't change what is sent. A bug takes the
  // app's log along; an idea doesn't.
  const QString body = _text.trimmed() + (_isBug ? journalMark + AppLog::dump(120) : QString());
  setSending(true);
  const auto id = co_await Backend::createTicket(_subject.trimmed(), body, _isBug ? "bug" : "idea",
                                                 Telemetry::appVersion(), _token);
  // Told before alive() is asked, since the user should learn the outcome even if the rest is no
  // longer wanted.
  if (id)
    showToast(
        I18n::l("Merci ! Ton message porte le n° %1.", "Thank you! Your message number is %1.")
            .arg(*id));
  else
    tellNotSent();
  if (!alive()) co_return;
  // Cleared on success alone: after a failure the text is still there to be sent again.
  if (id) _subject = _text = QString();
  setSending(false);
  if (id) co_await loadTickets();
}

QCoro::Task<> Support::answer(TicketRow ticket) {
  const auto alive = _life.now();
  setSending(true);
  const auto error = co_await Backend::replyTicket(ticket.id, ticket.draft.trimmed(), _token);
  // The backend's refusal of too many messages gets its own text, because trying again later
  // wouldn't help before an answer.
  if (error == u"toomany")
    showToast(I18n::l("Trop de messages d'affilée. Attends notre réponse.",
                      "Too many messages in a row. Please wait for our answer."));
  else if (error)
    tellNotSent();
  if (!alive()) co_return;
  setSending(false);
  if (error) co_return;
  // Looked up again by id, since the rows may have moved during the wait. The draft must go before
  // the reload, as loadTickets() carries drafts over and would bring the sent text back.
  if (const int row = _tickets.indexOf(ticket.id); row >= 0) setDraft(row, {});
  co_await loadTickets();
}

QCoro::Task<> Support::loadTickets() {
  if (_token.isEmpty()) co_return;
  const auto wanted = _loading.next();
  const auto tickets = co_await Backend::myTickets(_token);
  // Tickets are never taken away: none at all is a failure, and leaves what is shown.
  if (!wanted() || tickets.empty()) co_return;
  std::vector<TicketRow> rows;
  for (const Json& ticket : tickets) {
    TicketRow& row = rows.emplace_back(ticketOf(ticket));
    // Drafts live in the rows and not at the backend, so they are taken from the old rows before
    // show() replaces them.
    if (const int shown = _tickets.indexOf(row.id); shown >= 0)
      row.draft = _tickets.at(shown).draft;
  }
  _tickets.show(std::move(rows));
}

void Support::setSending(bool sending) {
  _sending = sending;
  emit changed();
}
