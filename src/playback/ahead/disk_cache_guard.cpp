/*
 * Switches the engine's disk cache on for one open, then polls the engine's cache state with a
 * one-shot timer, so each check has to arm the next. The first check that finds a byte count
 * settles a budget from the free space; from then on the bytes written are held against it, and
 * the disk is switched off once it is reached. An error line about the cache file switches it off
 * at once. A new start begins a fresh round and ends the checks of the old one, whose late answers
 * are then dropped.
 */
#include "playback/ahead/disk_cache_guard.h"

#include "base/address.h"
#include "base/pattern.h"
#include "diagnostics/telemetry.h"
#include "relay/read_ahead.h"
#include "relay/relay.h"

namespace {

constexpr Millis checkInterval = 10s;
constexpr int mostUnreadable = 12;
/// With less, the title that plays has the disk to itself.
constexpr qint64 roomForOthers = 12 * GiB;

} // namespace

void DiskCacheGuard::start(const QString& url, bool timeshift) {
  stop();
  _round = {};
  const bool onDisk =
      !ReadAhead::folder().isEmpty() && Address::isHttp(url) && (timeshift || !_state.isLive());
  _state.engine->set(u"cache-on-disk"_qs, onDisk ? u"yes"_qs : u"no"_qs);
  if (!onDisk) return;
  _state.engine->set(u"demuxer-cache-dir"_qs, ReadAhead::folder());
  checkIn(2s);
}

void DiskCacheGuard::stop() {
  _checks.end();
  _timer.stop();
  // Cleared so that a rearm() after the stop doesn't set the timer again.
  _round.full = false;
}

void DiskCacheGuard::rearm() {
  // Acts only where judge() ended the checks because the title was complete; otherwise they are
  // still going or were given up.
  if (std::exchange(_round.full, false)) checkIn(checkInterval);
}

bool DiskCacheGuard::concernsDisk(const QString& error) {
  static const Pattern words(u"cache (temporary )?file|file cache|Could not write all data");
  return words.test(error);
}

void DiskCacheGuard::onLog(const EngineLogLine& line) {
  if (!_round.capped && line.isError() && concernsDisk(line.text)) cap();
}

void DiskCacheGuard::checkIn(Millis span) {
  _timer.once(span, [this] { detach(check()); });
}

QCoro::Task<> DiskCacheGuard::check() {
  // A title that isn't open yet is looked at after about 2, 12 and 22 s; the third look is past
  // the 20 s and reads the state anyway.
  if (!_state.opened && Clock::steady() - _round.began <= 20s) co_return checkIn(checkInterval);
  const auto wanted = _checks.now();
  const auto cache = json::parse(co_await _state.engine->read(u"demuxer-cache-state"_qs));
  if (!wanted()) co_return;
  if (!cache || !cache->is_object()) {
    // Counts failures in a row, as a readable answer sets it back to zero. The twelfth arms no
    // further check.
    if (++_round.unreadable < mostUnreadable) checkIn(checkInterval);
    co_return;
  }
  _round.unreadable = 0;

  const auto written = json::integer(json::at(*cache, "file-cache-bytes"));
  // Without a byte count the checks end here, and this is reported only if no budget was ever
  // settled.
  if (!written) co_return _round.budget ? void() : report({{"disk", false}});
  if (!_round.budget) co_await settleBudget();
  if (wanted()) judge(*cache, *written);
}

QCoro::Task<> DiskCacheGuard::settleBudget() {
  const auto wanted = _checks.now();
  const auto measure = [] { return withTimeout(ReadAhead::freeBytes(), 8s); };
  auto free = (co_await measure()).value_or(std::nullopt);
  if (!wanted()) co_return;
  // Room is made at most once in the guard's life, not once per open, and the flag is set even if
  // there was enough. Unknown free space counts as none. The space is measured again afterwards,
  // as the budget rests on it.
  if (!_state.isLive() && !std::exchange(_madeRoom, true) && free.value_or(0) < roomForOthers) {
    co_await Relay::get().keepOnly({_state.request.url});
    free = (co_await measure()).value_or(std::nullopt);
    if (!wanted()) co_return;
  }
  _round.budget = ReadAhead::titleBudget(free);
  Json facts{{"disk", true}, {"budget_mb", *_round.budget / MiB}};
  if (free) facts["free_mb"] = *free / MiB;
  report(facts);
}

void DiskCacheGuard::judge(const Json& cache, qint64 written) {
  const auto ahead = json::number(json::at(cache, "cache-duration"));
  const auto tell = [&](const char* what) {
    Json facts{{"disk", true}};
    if (what) facts[what] = true;
    facts.update({{"fc_mb", written / MiB},
                  {"budget_mb", *_round.budget / MiB},
                  {"ahead_s", ahead ? Json(qRound(*ahead)) : Json()}});
    report(facts);
  };

  // Reaching the budget exactly is enough. The checks go on after it, since the end of the title
  // may still be found cached.
  if (!_round.capped && written >= *_round.budget) {
    cap();
    tell("capped");
  }
  // Two ranges mean a gap between them, as after a seek ahead, so a cached end alone doesn't make
  // the title complete.
  if (json::boolean(json::at(cache, "eof-cached")) &&
      json::array(json::at(cache, "seekable-ranges")).size() < 2) {
    tell("full");
    _round.full = true;
    return _onFullySaved();
  }
  if (Clock::steady() - _round.began >= 180s && !std::exchange(_round.slowReported, true))
    tell(nullptr);
  checkIn(checkInterval);
}

void DiskCacheGuard::cap() {
  _round.capped = true;
  _state.engine->set(u"cache-on-disk"_qs, u"no"_qs);
}

void DiskCacheGuard::report(const Json& facts) const {
  Json event{{"kind", _state.request.kindName()}};
  event.update(facts);
  Telemetry::event(u"readahead"_qs, event);
}
