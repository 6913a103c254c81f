#include "playback/open_player.h"

#include "ui/pages/pages.h"

QCoro::Task<> openPlayer(PlayRequest request) {
  co_await Pages::get().open(u"player"_qs, {{"request", QVariant::fromValue(request)}});
}
