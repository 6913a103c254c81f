/*
 * Moves the title that plays to a Chromecast, or stops the cast that runs. `showCastMenu` searches
 * for devices and lists them; a chosen one goes to `castTitle`, which refreshes the address,
 * starts the cast and pauses the player. For a child's profile `endWithTheChildsTime` then keeps a
 * watch on the store and a shutdown hook, neither of which depends on the player's life.
 */
#include "player/party/cast_menu.h"

#include "base/app_shutdown.h"
#include "casting/chromecast.h"
#include "diagnostics/telemetry.h"
#include "media/quality.h"
#include "player/menus/panel.h"
#include "player/player_session.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/i18n.h"

namespace {

QCoro::Task<> endCast() {
  Chromecast::get().stop();
  co_await delay(300ms); // until that has left
}

/// A cast outlives its player, but a child's ends when the child may no longer watch, and with the
/// program: nobody else would end it then.
void endWithTheChildsTime() {
  auto* const watch = new QObject(&Store::get());
  QObject::connect(watch, &QObject::destroyed, AppShutdown::registerHook(endCast));
  QObject::connect(&Store::get(), &Store::changed, watch,
                   [watch, child = Store::get().profiles().currentId()] {
                     Store& store = Store::get();
                     const bool isBlocked = store.screenTime().block() != ScreenTime::Block::None;
                     // The cast goes on only while the same child is current and not blocked; a
                     // switch to another profile ends it too.
                     if (store.profiles().currentId() == child && !isBlocked) return;
                     Chromecast::get().stop();
                     // The watch is the context of this very connection, so it is deleted later
                     // and not inside its own slot.
                     watch->deleteLater();
                   });
}

QCoro::Task<> castTitle(QPointer<PlayerSession> session, CastDevice device) {
  // Copied before the first wait, since the session may be gone when the address arrives.
  const PlayRequest request = session->playback()->request();
  CastMedia media{request.url, Quality::cleanTitle(request.title), session->info()->cover()};
  // A portal's links work once, and the player has used this one.
  const auto fresh = request.renew ? co_await withTimeout(request.renew(), 10s) : std::nullopt;
  // No answer within 10 s, or an empty one, leaves the address of the request.
  if (fresh && !fresh->isEmpty()) media.address = *fresh;
  // A paused player keeps its connection: on an account with no other, it has to close.
  const auto leaveLine = [session] {
    if (session) emit session->ended();
  };
  if (!co_await Chromecast::get().play(device, media, request.lineAccount(), leaveLine))
    co_return showToast(
        I18n::l("Échec de la diffusion — le flux doit être accessible depuis le Chromecast.",
                "Casting failed — the stream must be reachable from the Chromecast."));

  if (Store::get().profiles().currentIsKids()) endWithTheChildsTime();
  // The reason is not `user`, so `PlayerParty` does not pass this pause on to the others.
  if (session) session->playback()->setPlaying(false, u"cast"_qs);
  showToast(I18n::l("En cours sur « %1 » 📺 — Réglages → Chromecast pour arrêter.",
                    "Playing on \"%1\" 📺 — Settings → Chromecast to stop.")
                .arg(device.name));
}

} // namespace

QCoro::Task<> showCastMenu(QPointer<PlayerSession> session) {
  if (Chromecast::get().isCasting()) {
    Chromecast::get().stop();
    co_return showToast(I18n::l("Diffusion Chromecast arrêtée.", "Chromecast streaming stopped."));
  }
  const auto search = co_await runWithSpinner(
      Chromecast::discover(),
      {.label = I18n::l("Recherche de Chromecast…", "Looking for Chromecast…")});
  // A cancelled search is left before its value is read.
  if (!session || search.cancelled) co_return;
  Telemetry::event("cast_scan", {{"found", search.value->size()}});
  if (search.value->isEmpty())
    co_return showToast(I18n::l("Aucun Chromecast trouvé sur le réseau (même Wi-Fi requis).",
                                "No Chromecast found on the network (same Wi-Fi required)."));

  MenuRows rows;
  for (const CastDevice& device : *search.value)
    rows.push_back({{.icon = "cast", .text = device.name},
                    [session, device] { detach(castTitle(session, device)); }});
  showPanel(*session, I18n::l("Diffuser sur…", "Cast to…"), [rows] { return rows; });
}
