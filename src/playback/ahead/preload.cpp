/*
 * Merges the wants of several owners into one ranking and has the relay fetch what is missing, a
 * chunk at a time. Changes end in kick(), which cuts a running fetch that is no longer the next
 * need and starts the pump unless it runs already. A round checks the conditions, makes room,
 * fetches at most one chunk and says whether to go again. Since anything may change during an
 * await, the next need is worked out again before the fetch. Where a rest or a settling time
 * stands in the way, a timer kicks later.
 */
#include "playback/ahead/preload.h"

#include "base/system_info.h"
#include "catalog/kept_ids.h"
#include "diagnostics/telemetry.h"
#include "playback/opening/connection_guard.h"
#include "relay/read_ahead.h"
#include "relay/relay.h"
#include "relay/relay_switch.h"
#include "store/playback_presence.h"
#include "store/store.h"
#include "ui/theme/activity.h"

namespace {

constexpr int mostTargets = 3;
constexpr qint64 chunkBytes = 64 * MiB;
constexpr qint64 smallestNeed = MiB;
constexpr Millis settleAfterUse = 15s;
constexpr Millis othersWatchAfter = 5s;
/// After two failures of a title, a cut transfer, or the sight of another device.
constexpr Millis longRest = 300s;

Relay& relay() { return Relay::get(); }

// A time that was never set counts as older than any age, so the first check is due at once.
bool isOlder(std::optional<Millis> time, Millis age) {
  return !time || Clock::steady() - *time > age;
}

void report(const Json& facts) { Telemetry::event(u"preload"_qs, facts); }

} // namespace

Preload& Preload::get() {
  // Never deleted, so owners that are destroyed late can still call drop().
  static auto* const instance = new Preload;
  return *instance;
}

Preload::Preload() : _allowed(ReadAhead::guessBudget(std::nullopt)) {}

bool Preload::isAllowed() {
  return Relay::isUsable() && Store::get().settings().get(setting::preloadBg);
}

void Preload::start() {
  if (std::exchange(_started, true)) return;
  UserActivity::onChange = [this] { kick(); };
  connect(&PlaybackPresence::get(), &PlaybackPresence::anyVideoChanged, this, &Preload::kick);
  connect(&Store::get(), &Store::settingChanged, this, [this](const QString& key) {
    if (setting::preloadBg == key) kick();
  });
  connect(&NewIds::get(), &NewIds::came, this, [](const QString& sourceId) {
    if (!Store::get().sources().byId(sourceId)) return;
    // What viewers are streaming now is kept, whichever source it belongs to.
    QSet<QString> playing;
    for (const Source& source : Store::get().sources().all())
      for (const LineClaim& holder : ProviderLines::get().holders(LineAccount::of(source)))
        if (holder.use == LineUse::Viewer) playing << holder.stream;
    detach(relay().keepOnly(playing));
  });
  connect(&RelaySwitch::get(), &RelaySwitch::changed, this, [this](bool on) {
    if (!on) relay().stop();
    kick();
  });
  kick();
}

// Wants.

void Preload::want(const void* owner, Priority priority, QList<PreloadTarget> targets) {
  targets.removeIf([](const PreloadTarget& target) { return !PreloadPlan::isFile(target.url); });
  const auto before = std::ranges::find(_wants, owner, &Want::owner);
  if (before != _wants.end()) {
    // The same want again changes nothing. Inserting it anew would move it ahead of others of
    // equal priority.
    if (before->priority == priority && before->targets == targets) return;
    _wants.erase(before);
  }
  // Goes before the first want of equal or lower priority: with a TitlePage and a Home want in the
  // list, a new TitlePage comes first and a new Home between the two.
  _wants.insert(
      std::ranges::find_if(_wants, [=](const Want& it) { return it.priority <= priority; }),
      {owner, priority, std::move(targets)});
  kick();
}

void Preload::drop(const void* owner) {
  if (_wants.removeIf([owner](const Want& want) { return want.owner == owner; }) > 0) kick();
}

void Preload::hold(const void* holder) {
  // A set, not a count: one release() ends the hold, however often the same holder asked for it.
  _holds.insert(holder);
  kick();
}

void Preload::release(const void* holder) {
  if (_holds.remove(holder)) kick();
}

void Preload::rest(Millis span) {
  _restUntil = std::max(_restUntil, Clock::steady() + span);
  kick();
}

QList<PreloadTarget> Preload::ranked() const {
  QList<PreloadTarget> targets;
  // An address wanted twice keeps its higher place, with the position and duration given there.
  for (const Want& want : _wants)
    for (const PreloadTarget& target : want.targets)
      if (std::ranges::count(targets, target.url, &PreloadTarget::url) == 0) targets << target;
  return targets.mid(0, mostTargets);
}

// What may be done, and what is missing.

bool Preload::isLineBusy() const {
  const PlaybackPresence& presence = PlaybackPresence::get();
  return presence.openPlayers() > 0 || presence.anyVideo() || !_holds.isEmpty();
}

// Also handed to the relay as the condition of a running fetch. A connection that can't be told to
// be metered counts as free to use.
bool Preload::mayRun() const {
  return _started && isAllowed() && !isLineBusy() && UserActivity::recent() &&
         UserActivity::foreground() && !SystemInfo::isMetered().value_or(false) &&
         Clock::steady() >= _restUntil;
}

bool Preload::isSettling() {
  const bool busy = isLineBusy();
  // The 15 s begin when a call first finds the line free after a call that found it busy. This
  // needs a call during the use as well, or the change goes unnoticed.
  if (std::exchange(_lineWasBusy, busy) && !busy) _settledAt = Clock::steady() + settleAfterUse;
  if (!busy) wakeAt(_settledAt);
  return busy || Clock::steady() < _settledAt;
}

QList<ByteSpan> Preload::planOf(const PreloadTarget& target, int rank) const {
  const auto total = relay().stored(target.url).total;
  const qint64 lead = PreloadPlan::leadBytes(target, Store::get().sources().currentId(), total);
  // The best title gets at least 400 MiB and the others 96, but none more than 60% of the
  // allowance. With 500 MiB allowed and a lead of 100, the first gets min(max(400, 100), 300) =
  // 300 MiB.
  const qint64 floor = (rank == 0 ? 400 : 96) * MiB;
  return PreloadPlan::spans(target, std::min(std::max(floor, lead), _allowed * 6 / 10), total);
}

std::optional<Preload::Need> Preload::nextNeed() const {
  int rank = 0;
  for (const PreloadTarget& target : ranked()) {
    // The rank moves on even if the title is then skipped for its failures, so the next one isn't
    // planned as the first.
    const auto plan = planOf(target, rank++);
    const Failures failures = _failures.value(target.url);
    if (failures.count >= 2 && !isOlder(failures.last, longRest)) continue;
    const StoredTitle stored = relay().stored(target.url);
    for (ByteSpan span : plan) {
      // Only the part behind what is already stored counts. If 63.5 of 64 MiB are there, the
      // remaining half is below the smallest need and the span is taken as done.
      span.from += stored.coveredFrom(span.from);
      if (span.length() >= smallestNeed) return Need{target.url, span};
    }
  }
  return std::nullopt;
}

bool Preload::isNext(const QString& url) const {
  const auto need = mayRun() ? nextNeed() : std::nullopt;
  return need && need->url == url;
}

// The work.

void Preload::kick() {
  // `_cut` lets the relay be stopped only once per fetch, and tells fetch() that the end was no
  // failure of the title.
  if (!_runningUrl.isEmpty() && !isNext(_runningUrl) && !std::exchange(_cut, true)) relay().stop();
  _pumpAgain = true;
  if (!_pumping) detach(pump());
}

QCoro::Task<> Preload::pump() {
  _pumping = true;
  const auto done = qScopeGuard([this] { _pumping = false; });
  // The flag is cleared before the round, so a kick() that comes during it leads to another one.
  while (std::exchange(_pumpAgain, false))
    if (co_await round()) _pumpAgain = true;
}

QCoro::Task<bool> Preload::round() {
  // isSettling() comes first because it has to see the line's state even while nothing is wanted.
  if (isSettling() || _wants.isEmpty()) co_return false;
  wakeAt(_restUntil);
  if (!mayRun()) co_return false;

  co_await updateAllowance();
  QSet<QString> wanted;
  for (const PreloadTarget& target : ranked()) {
    // Without the total size the plan is not used to drop anything. The addresses are distinct, so
    // the size of `wanted` is the rank of this title.
    if (relay().stored(target.url).total)
      co_await relay().dropPiecesOutside(target.url, planOf(target, int(wanted.size())));
    wanted << target.url;
  }
  auto need = nextNeed();
  if (!need) {
    wakeAfterBackOff();
    co_return false;
  }

  // Makes room for the whole span, though only a chunk follows: with 1000 MiB allowed and 300
  // missing, the store is trimmed to 700. If 980 are still stored after that, the chunk shrinks to
  // 20 MiB.
  co_await relay().trimTo(std::max<qint64>(_allowed - need->span.length(), 0), wanted);
  const qint64 chunk =
      std::min({need->span.length(), chunkBytes, _allowed - relay().storedBytes()});
  if (chunk < smallestNeed) co_return false;
  need->span.end = need->span.from + chunk;

  const bool othersDue = isOlder(_othersCheckedAt, 120s);
  // If the question was answered, a new round starts, which ends at mayRun() when others watch. If
  // not, the fetch goes ahead and asks again five seconds into it.
  if (othersDue && co_await askWhoWatches(need->url, false)) co_return true;
  co_return !isNext(need->url) || co_await fetch(*need, othersDue);
}

QCoro::Task<> Preload::updateAllowance() {
  if (!isOlder(_freeCheckedAt, 60s)) co_return;
  const auto free = co_await ReadAhead::freeBytes();
  _freeCheckedAt = Clock::steady();
  // What the relay stores is added to the free space, or the allowance would shrink with every
  // chunk: 3 GiB free and 1 GiB stored are judged as 4.
  _allowed = ReadAhead::guessBudget(free ? std::optional(*free + relay().storedBytes()) : free);
}

QCoro::Task<bool> Preload::fetch(Need need, bool watchOthers) {
  const QString url = _runningUrl = need.url;
  _cut = false;
  const qint64 before = relay().stored(url).bytes();
  const Millis began = Clock::steady();
  Timer others;
  if (watchOthers) others.once(othersWatchAfter, [this, url] { detach(askWhoWatches(url, true)); });
  Timer stillInUse;
  // Not every condition announces its change here, a metered connection for one, so they are also
  // polled.
  stillInUse.every(15s, [this] {
    if (!mayRun()) kick();
  });

  const bool dropped =
      co_await relay().fetch(url, need.span.from, need.span.length(), [this] { return mayRun(); });
  _runningUrl.clear();

  // Success is measured by what the store gained. Any gain clears the title's failures; a fetch
  // without gain counts as one only if it wasn't cut and the conditions still hold.
  const qint64 gained = relay().stored(url).bytes() - before;
  if (gained > 0)
    _failures.remove(url);
  else if (!_cut && mayRun())
    _failures[url] = {_failures.value(url).count + 1, Clock::steady()};
  if (gained >= MiB) {
    Json facts{{"mb", gained / MiB},
               {"from_mb", need.span.from / MiB},
               {"s", (Clock::steady() - began) / 1s}};
    if (_cut) facts["cut"] = true;
    report(facts);
  }
  if (dropped && !_cut) {
    report({{"skip", "dropped"}});
    rest(longRest);
  }
  co_return true;
}

QCoro::Task<bool> Preload::askWhoWatches(QString url, bool ownOpen) {
  const Source* source = Store::get().sources().current();
  if (!source) co_return false;
  const auto others = co_await ConnectionGuard::othersStreaming(*source, ownOpen);
  // Without an answer the time of the last check stays as it was, so the question remains due.
  if (!others) co_return false;
  _othersCheckedAt = Clock::steady();
  // An answer asked for during a fetch counts only while that same address is still being fetched.
  if (*others && (!ownOpen || _runningUrl == url)) {
    report({{"skip", "others"}});
    rest(longRest);
  }
  co_return true;
}

/// The earliest time counts: whoever is woken too soon asks again.
void Preload::wakeAt(Millis time) {
  // The extra 50 ms put the kick safely past the time, since isOlder() is still false at the exact
  // moment.
  const Millis span = time - Clock::steady() + 50ms;
  if (!_started || time <= Clock::steady() || (_wake.isActive() && _wake.remaining() <= span))
    return;
  _wake.once(span, [this] { kick(); });
}

void Preload::wakeAfterBackOff() {
  for (const Failures& failures : std::as_const(_failures))
    if (failures.count >= 2) wakeAt(failures.last + longRest);
}
