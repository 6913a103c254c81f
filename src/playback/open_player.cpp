/*
 * Has the preload yield before the player page opens, then awaits that page.
 */
#include "playback/open_player.h"

#include "playback/ahead/preload.h"
#include "ui/pages/pages.h"

QCoro::Task<> openPlayer(PlayRequest request) {
  Preload::get().yieldNow();
  co_await Pages::get().open(u"player"_qs, {{"request", QVariant::fromValue(request)}});
}
