#include "journeys/harness/script.h"

#include "cards/open_title.h"
#include "player/testing/watching.h"
#include "store/store.h"
#include "support/waits.h"

namespace {

void openPage(const QString& name) {
  Pages::get().closeAbove();
  if (!name.isEmpty()) Pages::get().push(name);
}

void stallPlayer(Millis span) {
  onScreen().engine()->setPaused(true);
  wait(delay(span));
  onScreen().engine()->setPaused(false);
}

bool playsOn() {
  const auto runs = [] {
    return openedPlayer() && onScreen().isOpened() && !onScreen().isBuffering();
  };
  if (!waitUntil(runs, 90s)) return false;
  return waitUntil([from = onScreen().position()] { return onScreen().position() > from + 1; });
}

} // namespace

bool playStep(Remote& remote, const QString& step) {
  const QString verb = step.section(u'=', 0, 0), value = step.section(u'=', 1);
  if (verb == u"choose") return waitUntil([&] { return remote.choose(value); });
  if (verb == u"goto") return waitUntil([&] { return remote.goTo(value); });
  if (verb == u"see") return remote.waitFor(value);
  if (verb == u"plays") return playsOn();
  if (verb == u"shot") return remote.save(value);
  if (verb == u"saved") return wait(Store::get().flush());
  if (verb == u"kill") std::_Exit(0);

  if (verb == u"fill")
    remote.fill(value);
  else if (verb == u"open")
    openPage(value);
  else if (verb == u"film")
    detach(openTitle({firstCategory(MediaKind::vod).first()}));
  else if (verb == u"seek")
    onScreen().seekTo(value.toInt());
  else if (verb == u"stall")
    stallPlayer(Millis(value.toInt()));
  else if (verb == u"wait")
    wait(delay(Millis(value.toInt())));
  else
    remote.press(step);
  return true;
}
