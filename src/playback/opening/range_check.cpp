#include "playback/opening/range_check.h"

#include "base/http.h"
#include "diagnostics/telemetry.h"
#include "sources/lines/provider_lines.h"

RangeCheck::RangeCheck(const PlaybackState& state, const StreamOpener& opener,
                       std::function<void()> ignored)
    : _state(state), _opener(opener), _ignored(std::move(ignored)) {}

QCoro::Task<> RangeCheck::look(qint64 from) {
  _timesHere = std::exchange(_place, from) == from ? _timesHere + 1 : 1;
  // One that has played may have been cut for another screen, which each question would disturb.
  const bool isStuck = from > 0 && _timesHere >= (_state.opened ? 3 : 2);
  if (!isStuck || _isKnown || _state.isLive() || _opener.usesRelay()) co_return;
  const auto wanted = _life.now();
  const QString url = co_await _opener.retryLink().take();
  if (!wanted() || url.isEmpty()) co_return;
  const LineAccount account = _state.request.lineAccount();
  {
    HttpStream stream({.url = url,
                       .headers = {{"Range", "bytes=" + QByteArray::number(from) + '-'}},
                       .timeout = 0s,
                       .headTimeout = 4s,
                       .gapTimeout = 4s});
    const auto head = co_await stream.head();
    if (!wanted()) co_return;
    _isKnown = head && head->status < 300; // a refusal tells nothing
    if (head && head->status == 200) {
      Telemetry::event(u"ranges_ignored"_qs);
      co_return _ignored();
    }
  }
  // Else the engine would meet the echo of this question.
  if (_isKnown) co_await delay(ProviderLines::get().echo(account));
}
