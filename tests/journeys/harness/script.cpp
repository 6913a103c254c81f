#include "journeys/harness/script.h"

#include "store/store.h"
#include "support/waits.h"

bool playStep(Remote& remote, const QString& step) {
  const QString verb = step.section(u'=', 0, 0), value = step.section(u'=', 1);
  if (verb == u"choose") return waitUntil([&] { return remote.choose(value); });
  if (verb == u"see") return remote.waitFor(value);
  if (verb == u"shot") return remote.save(value);
  if (verb == u"saved") return wait(Store::get().flush());
  if (verb == u"kill") std::_Exit(0);

  if (verb == u"fill")
    remote.fill(value);
  else if (verb == u"wait")
    wait(delay(Millis(value.toInt())));
  else
    remote.press(step);
  return true;
}
