/*
 * Gets a pairing code from the backend, then polls until a phone has sent a source under it. ask()
 * opens the dialog and hands back its result, while pair() runs the exchange and reports through
 * changed() and received(). Each start takes a new turn, so an older attempt stops at its next
 * check.
 */
#include "onboarding/pairing/phone_pairing.h"

#include "backend/backend.h"
#include "base/address.h"
#include "base/endpoints.h"
#include "ui/pages/pages.h"

namespace {

constexpr Millis pollPause = 2500ms;

QString pairingPage() { return Source::cleanUrl(Endpoints::get().site) + "/pair"; }

Source sourceSentIn(const Json& reply) {
  const auto text = [&](const char* key) { return json::text(json::at(reply, key)); };
  // A type other than "m3u" or "stalker", even a missing one, is taken as Xtream.
  return {.type = text("type") == u"m3u"       ? SourceType::m3u
                  : text("type") == u"stalker" ? SourceType::stalker
                                               : SourceType::xtream,
          .name = text("name"),
          .url = text("url"),
          .user = text("username"),
          .pass = text("password"),
          .mac = text("mac")};
}

} // namespace

bool PhonePairing::isOffered() {
  return Endpoints::get().hasBackend() && !Endpoints::get().site.isEmpty();
}

QCoro::Task<std::optional<Source>> PhonePairing::ask() {
  const QVariant sent = co_await Pages::get().open("phone_pairing");
  co_return sent.isValid() ? std::optional(sent.value<Source>()) : std::nullopt;
}

PhonePairing::PhonePairing(QObject* parent) : QObject(parent) { start(); }

// Keeps what follows the scheme; an address without one comes back whole.
QString PhonePairing::shortAddress() { return pairingPage().section(u"://"_qs, -1); }

QString PhonePairing::address() const { return Address::withQuery(pairingPage(), {{"c", _code}}); }

QCoro::Task<> PhonePairing::pair() {
  const auto wanted = _attempt.next();
  enter(Asking);
  const auto code = co_await Backend::pairNew();
  if (!wanted()) co_return;
  if (!code) co_return enter(Failed);
  _code = *code;
  // The code is stored first, because enter() emits the signal that tells QML about state, code
  // and address together.
  enter(Waiting);

  std::optional<Json> reply;
  while (!reply) {
    co_await delay(pollPause);
    // The turn is checked before asking, so that a cancelled attempt sends no further request, and
    // again after it, so that a late reply is dropped. An empty reply means another round; the
    // loop itself sets no time limit.
    if (wanted()) reply = co_await Backend::pairPoll(*code);
    if (!wanted()) co_return;
  }
  if (json::boolean(json::at(*reply, "expired"))) co_return enter(Expired);
  emit received(QVariant::fromValue(sourceSentIn(*reply)));
}

void PhonePairing::enter(State state) {
  _state = state;
  emit changed();
}
