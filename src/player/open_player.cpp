/*
 * Opens a player on its page and ends once that page has answered; a failed push frees the player.
 */
#include "player/open_player.h"

#include "player/player.h"
#include "ui/pages/pages.h"

QCoro::Task<> openPlayer(PlayRequest request) {
  auto player = std::make_unique<Player>(request);
  Page* page = Pages::get().push(u"player"_qs, {{"player", QVariant::fromValue(player.get())}});
  if (!page) co_return;
  const auto left = page->answer();
  player.release()->start(*page);
  co_await left;
}
