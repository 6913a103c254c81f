#include "playback/pace/steady_wait.h"

#include "diagnostics/telemetry.h"
#include "relay/no_pause.h"
#include "relay/stored_title.h"
#include "ui/texts/i18n.h"
#include "ui/theme/perf.h"

namespace {

constexpr double longestWait = 120;
/// Beyond the cushion. For less, an ordinary stall does.
constexpr double shortestLead = 15;

double inSeconds(Millis span) { return std::chrono::duration<double>(span).count(); }

} // namespace

void CacheGrowth::add(Millis at, double cached) {
  if (!_samples.empty() && at <= _samples.back().at) return;
  // Before the first bytes come, there is nothing to tell how fast they do.
  if (_samples.size() == 1 && cached <= _samples.front().cached) _samples.clear();
  _samples.push_back({at, cached});
  while (_samples.size() > 2 && at - _samples[1].at >= 20s) _samples.pop_front();
}

std::optional<double> CacheGrowth::perSecond() const {
  if (_samples.empty() || _samples.back().at - _samples.front().at < 5s) return std::nullopt;
  const Sample &first = _samples.front(), &last = _samples.back();
  return std::max((last.cached - first.cached) / inSeconds(last.at - first.at), 0.0);
}

double SteadyWait::leadFor(const Situation& now) {
  const double needed = std::max(1 - now.growth / NoPause::margin, 0.0) * now.remaining;
  const double reachable = now.cached + std::max(longestWait - now.waited, 0.0) * now.growth;
  return std::min({needed, reachable, now.room > 0 ? now.room : needed});
}

QCoro::Task<> SteadyWait::feed(double cached) {
  if (!isEligible()) co_return end("cancel");
  _cached = cached;
  _growth.add(Clock::steady(), cached);
  const auto growth = _growth.perSecond();
  const double remaining = _state.duration - _state.position;
  if (!growth || remaining <= 0) co_return;

  const auto wanted = _buffering.now();
  const double fileSize = (co_await _state.engine->read(u"file-size"_qs)).toDouble();
  if (!wanted() || !isEligible()) co_return;
  const double lead = leadFor({.cached = cached,
                               .growth = *growth,
                               .remaining = remaining,
                               .room = room(fileSize),
                               .waited = _since ? inSeconds(Clock::steady() - *_since) : 0});
  const bool begins = !isActive();
  if (begins && lead < shortestLead + _pauseWait.cushion()) co_return;

  _lead = std::max(lead, _pauseWait.cushion());
  _pauseWait.setForSteadyWait(std::round(_lead));
  emit changed();
  if (!begins) co_return;
  _since = Clock::steady();
  Telemetry::event(u"steady_wait"_qs, {{"kind", _state.request.kindName()},
                                       {"lead", qRound(_lead)},
                                       {"growth", QString::number(*growth, 'f', 2)},
                                       {"eta", eta() ? Json(qRound(*eta())) : Json()},
                                       {"pos", _state.second()},
                                       {"remaining", qRound(remaining)}});
  emit activeChanged();
}

void SteadyWait::end(const char* outcome) {
  _buffering.end();
  _growth.clear();
  if (!isActive()) return;
  _pauseWait.setForSteadyWait(std::nullopt);
  Telemetry::event(u"steady_wait_end"_qs, {{"outcome", outcome},
                                           {"waited_s", (Clock::steady() - *_since) / 1s},
                                           {"lead", qRound(_lead)}});
  emit activeChanged();
}

void SteadyWait::playNow() {
  if (!isActive()) return;
  _declined = true;
  _pauseWait.release(_cached);
  end("play_now");
}

QString SteadyWait::title() const {
  const auto seconds = eta();
  if (!seconds)
    return I18n::l("Ta source envoie très lentement…", "Your source is sending very slowly…");
  const QTime left = QTime(0, 0).addSecs(int(std::ceil(*seconds)));
  return I18n::l("Lecture dans %1", "Playback in %1").arg(left.toString(u"m:ss"));
}

bool SteadyWait::isEligible() const {
  return _state.request.item && _state.isWanted() && _state.buffering && !_declined &&
         !_state.inParty;
}

double SteadyWait::room(double fileSize) const {
  const double rate =
      _pauseWait.pace().rate > 0 ? _pauseWait.pace().rate : fileSize / _state.duration;
  const qint64 bytes = _disk.isWriting() ? *_disk.budget() : (Perf::reduced() ? 64 : 160) * MiB;
  return rate > 0 ? double(bytes) / rate : 0;
}

std::optional<double> SteadyWait::eta() const {
  if (_lead <= _cached) return 0;
  const double growth = _growth.perSecond().value_or(0);
  return growth >= 0.01 ? std::optional((_lead - _cached) / growth) : std::nullopt;
}
