#include "guide/xmltv/guide_refresh.h"

#include "store/playback_presence.h"
#include "store/store.h"

namespace {

constexpr Millis firstLook = 45s;
constexpr Millis afterFailure = 10min;
constexpr Millis afterSuccess = 3h;

bool nobodyIsWatching() { return PlaybackPresence::get().openPlayers() == 0; }

} // namespace

GuideRefresh::GuideRefresh() : _sourceId(Store::get().sources().currentId()) {
  schedule(firstLook);
  connect(&Store::get(), &Store::changed, this, [this] {
    const QString& current = Store::get().sources().currentId();
    if (std::exchange(_sourceId, current) != current) schedule(firstLook);
  });
}

void GuideRefresh::schedule(Millis after) {
  _ticks.end();
  _timer.once(after, [this] { detach(tick()); });
}

QCoro::Task<> GuideRefresh::tick() {
  const Source* source = Store::get().sources().current();
  if (!source) co_return;
  const auto wanted = _ticks.now();
  bool isDone = false;
  if (nobodyIsWatching()) {
    const auto outcome = co_await run(*source, {.background = true});
    isDone = outcome && (!*outcome || (*outcome)->isWhole());
  }
  if (wanted()) schedule(isDone ? afterSuccess : afterFailure);
}

QCoro::Task<XmltvGuide::Outcome> GuideRefresh::run(Source source, Options options) {
  const QString url = co_await urlFor(source);
  // A playlist takes its time, and the source may have been removed meanwhile.
  if (url.isEmpty() || !Store::get().sources().byId(source.id)) co_return XmltvGuide::Outcome();
  XmltvGuide::Refresh request{.source = source,
                              .url = url,
                              .channels = [source] { return Catalog(source).guideChannels(); },
                              .force = options.force};
  if (options.background) request.keepGoing = nobodyIsWatching;
  co_return co_await XmltvGuide::instance().refresh(request);
}

QCoro::Task<QString> GuideRefresh::urlFor(Source source) {
  const auto usersOwn = [&] { return Store::get().guideAddresses().of(source.id).trimmed(); };
  if (!usersOwn().isEmpty()) co_return usersOwn();
  const QString named = (co_await Catalog(source).playlistGuideUrl()).valueOr({});
  co_return usersOwn().isEmpty() ? named : usersOwn(); // one may have been set meanwhile
}
