#include "guide/xmltv/guide_refresh.h"

#include "catalog/kept_ids.h"
#include "store/playback_presence.h"
#include "store/store.h"

namespace {

constexpr Millis firstLook = 45s;
constexpr Millis afterFailure = 10min;
constexpr Millis afterSuccess = 3h;
/// So often at most is a guide that fails tried beside a player.
constexpr Millis besideAPlayer = 1h;
constexpr Millis oldestGuide = 24h;

bool nobodyIsWatching() { return PlaybackPresence::get().openPlayers() == 0; }

QString usersOwn(const Source& source) {
  return Store::get().guideAddresses().of(source.id).trimmed();
}

/// As far as it is known without fetching a playlist.
std::optional<QString> knownUrl(const Source& source) {
  const QString own = usersOwn(source);
  return own.isEmpty() ? Catalog(source).knownGuideUrl() : own;
}

QCoro::Task<bool> isOverdue(QString sourceId) {
  const auto stored = co_await XmltvGuide::instance().status(sourceId);
  co_return !stored || Millis(stored->at.msecsTo(Clock::now())) > oldestGuide;
}

} // namespace

GuideRefresh::GuideRefresh() : _sourceId(Store::get().sources().currentId()) {
  schedule(firstLook);
  connect(&Store::get(), &Store::changed, this, [this] {
    const QString& current = Store::get().sources().currentId();
    if (std::exchange(_sourceId, current) == current) return;
    _failedAt.reset();
    schedule(firstLook);
  });
  // Its programmes are filed by the channels' ids.
  connect(&NewIds::get(), &NewIds::came, this, [this](const QString& id, MediaKind kind) {
    if (kind != MediaKind::live) return;
    detach(XmltvGuide::instance().clear(id));
    if (id == _sourceId) schedule(firstLook);
  });
}

void GuideRefresh::schedule(Millis after) {
  _ticks.end();
  _timer.once(after, [this] { detach(tick()); });
}

QCoro::Task<> GuideRefresh::tick() {
  const Source* current = Store::get().sources().current();
  if (!current) co_return;
  const Source source = *current;
  const auto wanted = _ticks.now();
  // Whoever only ever watches shall have a guide as well.
  const bool isUrgent = co_await isOverdue(source.id);
  if (!wanted()) co_return;
  const bool mayDisturb =
      isUrgent && knownUrl(source) && (!_failedAt || Clock::steady() - *_failedAt >= besideAPlayer);
  const bool isBesideAPlayer = !nobodyIsWatching();
  bool isDone = false;
  if (!isBesideAPlayer || mayDisturb) {
    const auto outcome = co_await run(source, {.background = !isUrgent});
    if (!wanted()) co_return;
    isDone = outcome && (!*outcome || (*outcome)->isWhole());
    if (isDone)
      _failedAt.reset();
    else if (isBesideAPlayer)
      _failedAt = Clock::steady();
  }
  schedule(isDone ? afterSuccess : afterFailure);
}

QCoro::Task<XmltvGuide::Outcome> GuideRefresh::run(Source source, Options options) {
  const auto url = co_await urlFor(source);
  if (!url) co_return url.failure();
  // A playlist takes its time, and the source may have been removed meanwhile.
  if (url->isEmpty() || !Store::get().sources().byId(source.id)) co_return XmltvGuide::Outcome();
  XmltvGuide::Refresh request{.source = source,
                              .url = *url,
                              .channels = [source] { return Catalog(source).guideChannels(); },
                              .force = options.force};
  if (options.background) request.keepGoing = nobodyIsWatching;
  co_return co_await XmltvGuide::instance().refresh(request);
}

QCoro::Task<Result<QString>> GuideRefresh::urlFor(Source source) {
  if (const auto known = knownUrl(source)) co_return *known;
  auto named = co_await Catalog(source).playlistGuideUrl();
  const QString own = usersOwn(source); // one may have been set meanwhile
  co_return own.isEmpty() ? named : own;
}
