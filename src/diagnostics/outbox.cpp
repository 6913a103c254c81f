/*
 * Sends, holds or drops each record by one state, and looks in the replies to events for a request
 * for the journal.
 */
#include "diagnostics/outbox.h"

#include "backend/backend.h"

namespace {

constexpr size_t mostHeld = 300;

Outbox::State state = Outbox::State::Closed;
std::vector<std::pair<QString, Json>> held;
bool journalRequested = false;

QCoro::Task<> send(QString path, Json record) {
  const auto reply = co_await Http::send(Backend::post(path, record, 8s));
  // Asked again after the wait, during which consent may have been withdrawn.
  if (!reply || path != u"/event" || journalRequested || !Outbox::isEnabled()) co_return;
  if (!json::boolean(json::at(reply->json().value_or(Json()), "send_log"))) co_return;
  journalRequested = true;
  if (Outbox::onJournalRequested) Outbox::onJournalRequested();
}

} // namespace

void Outbox::setState(State next) {
  state = next;
  // `held` is already empty when `post` runs, so staying in Holding can refill it without
  // disturbing the loop.
  for (const auto& [path, record] : std::exchange(held, {})) post(path, record);
}

bool Outbox::isEnabled() { return state != State::Closed; }

void Outbox::post(const QString& path, const Json& record) {
  if (state == State::Open)
    detach(send(path, record));
  else if (state == State::Holding && held.size() < mostHeld)
    held.emplace_back(path, record);
}
