#include "playback/opening/range_check.h"

#include "base/http.h"
#include "base/pattern.h"
#include "diagnostics/telemetry.h"

RangeCheck::RangeCheck(const PlaybackState& state, const StreamOpener& opener,
                       std::function<void()> ignored)
    : _state(state), _opener(opener), _ignored(std::move(ignored)) {}

void RangeCheck::onLog(const EngineLogLine& line) {
  // The third failure at one place: a line that is freed late is free by then.
  static const Pattern insisting(uR"(Will reconnect at ([1-9]\d*) in 3 second)");
  if (_isAsked || !_state.accepted || _state.isLive() || _opener.usesRelay()) return;
  if (const auto again = insisting.match(line.text)) detach(ask(again.text(1)));
}

QCoro::Task<> RangeCheck::ask(QString place) {
  _isAsked = true;
  const auto wanted = _life.now();
  const QString url = co_await _opener.retryLink().take();
  if (!wanted() || url.isEmpty()) co_return;
  HttpStream stream({.url = url,
                     .headers = {{"Range", "bytes=" + place.toLatin1() + '-'}},
                     .timeout = 0s,
                     .headTimeout = 4s,
                     .gapTimeout = 4s});
  const auto head = co_await stream.head();
  if (!wanted()) co_return;
  _isAsked = head && head->status < 300; // a refusal tells nothing
  if (!head || head->status != 200) co_return;
  Telemetry::event(u"ranges_ignored"_qs);
  _ignored();
}
