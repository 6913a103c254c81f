/*
 * Turns the stages of a playback into telemetry events, failure reports and notes in the stores.
 * It reads the shared state and the opener at the moment of each call, so a call has to come while
 * they still describe what happened. began must run before closed, which calls the function that
 * began has stored. succeeded may come after several opens, but the time to the first picture is
 * sent once; gaveUp first sorts out opens that never reached a server.
 */
#include "playback/opening/open_reports.h"

#include "base/address.h"
#include "base/app_log.h"
#include "diagnostics/telemetry.h"
#include "diagnostics/usage_metrics.h"
#include "media/quality.h"
#include "playback/opening/stream_candidates.h"
#include "sources/source_health.h"
#include "store/store.h"

namespace {

// Runs detached and takes its arguments by value, without touching OpenReports, so it can finish
// after that object is gone. The report goes out only when the probe has its answer.
QCoro::Task<> reportWithProbe(ProviderLink link, LineAccount account, QString message,
                              Json details) {
  const auto probe = co_await sniff(link, account);
  AppLog::add(u"sniff"_qs, probe);
  details["sniff"] = probe;
  Telemetry::report(u"play_fail"_qs, message, details);
}

// The constructor asks this once; a no leaves _sourceId empty for the whole playback.
bool saysSomethingOfItsSource(const PlayRequest& request) {
  return request.localFile.isEmpty() && !request.noBookkeeping;
}

} // namespace

// Holds references, so the state and the opener must outlive this object. _startedAt is set here
// too: the time to the first picture counts from construction, not from began.
OpenReports::OpenReports(const PlaybackState& state, const StreamOpener& opener, bool reused)
    : _state(state), _opener(opener), _reused(reused),
      _sourceId(saysSomethingOfItsSource(state.request) ? state.request.sourceId : QString()) {}

void OpenReports::began() {
  _popScreen = Telemetry::pushScreen(u"player"_qs);
  const PlayRequest& request = _state.request;
  Telemetry::event(u"play"_qs, {{"kind", request.kindName()}, {"origin", request.origin}});
}

// "cand" is the index that StreamOpener::open will start with, which may differ from the one that
// was tried last.
void OpenReports::reopens() const {
  Telemetry::event(u"play"_qs, {{"kind", _state.request.kindName()},
                                {"origin", "retry"},
                                {"from_pos", _state.second()},
                                {"cand", _opener.retryIndex()}});
}

void OpenReports::interrupted(bool inForeground) const {
  Telemetry::event(u"playback_interrupted"_qs,
                   {{"pos", _state.second()},
                    {"kind", _state.request.kindName()},
                    {"completed", _state.engine->isCompleted()},
                    {"buffering", _state.buffering},
                    {"lifecycle", inForeground ? "resumed" : "inactive"}});
}

void OpenReports::ended(const StallWatch::Measurements& measured) const {
  Json facts{{"kind", _state.request.kindName()},
             {"pos", _state.second()},
             {"dur", int(_state.duration)},
             {"play_s", measured.playSeconds()}};
  // The key is left out rather than sent as false, so its absence means no relay.
  if (_opener.usesRelay()) facts["relay"] = true;
  Telemetry::event(u"play_end"_qs, facts);
}

// The numbers are read once, so that the event and the report agree. At second 1200 of 3600 with
// 33 percent played, the message begins "Stream ended at 1200s of 3600s (33%)"; the last percent
// sign stays because no digit follows it.
void OpenReports::endedTooEarly(const StallWatch::Measurements& measured) const {
  const int second = _state.second();
  const int length = int(_state.duration);
  const int percent = _state.percentPlayed();
  Telemetry::event(u"premature_eof"_qs, {{"kind", _state.request.kindName()},
                                         {"pos", second},
                                         {"dur", length},
                                         {"pct", percent},
                                         {"play_s", measured.playSeconds()},
                                         {"rebuffers", measured.rebuffers},
                                         {"recv_kbps", qRound(measured.recvKbps)},
                                         {"need_kbps", qRound(measured.needKbps)},
                                         {"err", sanitized(_opener.trouble().lastError)}});
  Telemetry::report(u"premature_eof"_qs,
                    u"Stream ended at %1s of %2s (%3%) — treated as a broken stream"_qs.arg(second)
                        .arg(length)
                        .arg(percent),
                    {{"pos", second}, {"dur", length}, {"rebuffers", measured.rebuffers}});
}

void OpenReports::handedOver(bool ok) const {
  Telemetry::event(u"open_external"_qs, {{"ok", ok}, {"kind", _state.request.kindName()}});
}

// The exchange lets only the first good open through to firstSuccess. A fallback is reported after
// each open that succeeded with an index above 0, later ones included.
void OpenReports::succeeded() {
  if (!std::exchange(_ttffSent, true)) firstSuccess();
  if (_opener.candidateIndex() > 0) fallbackSucceeded();
}

void OpenReports::firstSuccess() {
  const PlayRequest& request = _state.request;
  const int ms = int((Clock::steady() - _startedAt).count());
  Telemetry::event(u"ttff"_qs, {{"kind", request.kindName()},
                                {"ms", ms},
                                {"cand", _opener.candidateIndex()},
                                {"relay", _opener.usesRelay()},
                                {"origin", request.origin},
                                {"reused", _reused}});
  SetupFunnel::playbackStarted(request.kindName());
  SourceHealth::opened(_sourceId, true, ms);
  // A film's speed is measured after 15 s of playback time on the clock, and only if the request
  // is still accepted then. A channel gets no measurement and goes to the recent ones instead.
  if (!request.isLive())
    _speedTimer.once(15s, [this] {
      if (_state.accepted) detach(measureSpeed());
    });
  else
    Store::get().channels().noteRecent(*request.item);
}

// The source's id is copied before the wait, and nothing of this object is used after it. The
// engine gives bytes per second and the source's health takes kilobits: 1,000,000 becomes 8000. A
// reading of 0 isn't recorded.
QCoro::Task<> OpenReports::measureSpeed() const {
  const auto sourceId = _sourceId;
  const double bytesPerSecond = (co_await _state.engine->read(u"cache-speed"_qs)).toDouble();
  if (bytesPerSecond > 0) SourceHealth::speed(sourceId, 8 * bytesPerSecond / 1000);
}

void OpenReports::fallbackSucceeded() const {
  const auto url = Address::bare(_opener.candidate());
  const auto format = liveFormatOf(url);
  // For a film the text after the last dot serves as the format, so an address ending in "7.mkv"
  // gives "mkv".
  Telemetry::event(u"play_fallback"_qs,
                   {{"kind", _state.request.kindName()},
                    {"to", format.isEmpty() ? url.section(u'.', -1) : format}});
  const auto source = _state.request.source();
  // The form is remembered only for a source that builds its addresses itself, and only if this
  // one begins with the source's own; otherwise it would say nothing about that server.
  if (!format.isEmpty() && source && source->buildsAddresses() && url.startsWith(source->url))
    Store::get().settings().set(setting::liveFormat.of(source->url), format);
}

// Records a final failure, in this order: a blocked line is only logged, then the source's health,
// the event and the report follow.
void OpenReports::gaveUp(bool timeout) {
  // Returning here keeps an open that was held back by other uses of the line from counting
  // against the source.
  if (const auto blockers = _state.engine->blockers(); !blockers.isEmpty()) // nobody was asked
    return AppLog::add(u"playback"_qs,
                       u"viewer: no free line beside %1"_qs.arg(nameOf(blockers.first().use)));
  SourceHealth::opened(_sourceId, false);

  const auto& trouble = _opener.trouble();
  const auto url = _opener.candidate();
  const auto kind = _state.request.kindName();
  const int tried = _opener.candidateCount();
  const auto how = timeout ? u"timeout"_qs : u"error"_qs;
  // The most telling reason wins: a 403 followed by a time-out gives "http403" here, while the
  // report's own "why" below stays "timeout".
  const auto why = !trouble.httpStatus.isEmpty() ? u"http"_qs + trouble.httpStatus
                   : trouble.emptyReply          ? u"empty"_qs
                                                 : how;
  const auto error = sanitized(trouble.lastError);
  Json properties{{"kind", kind}, {"tried", tried}, {"why", why}, {"err", error}};
  properties.update(PlayFailKey::of(url, _state.request.title));
  Telemetry::event(u"play_fail"_qs, properties);

  const auto message = u"Playback failed (%1, %2 candidate(s), %3): %4"_qs.arg(
      kind, QString::number(tried), how, error);
  const Json details{{"kind", kind}, {"tried", tried}, {"why", how}};
  // The probe runs only after an error on an HTTP address that didn't come from outside; the other
  // cases are reported at once, without "sniff". StreamOpener sets its retry index back to 0
  // before it gives up, unless an address has played, so retryLink then asks the title's own
  // address and not the last guess.
  if (!timeout && Address::isHttp(url) && !_state.request.isFromOutside)
    detach(reportWithProbe(_opener.retryLink(), _state.request.lineAccount(), message, details));
  else
    Telemetry::report(u"play_fail"_qs, message, details);

  if (!timeout && _opener.videoDecoderFailedLast()) noteUhdFailure();
}

void OpenReports::noteUhdFailure() const {
  const PlayRequest& request = _state.request;
  if (!request.item || request.isLive()) return;
  // Either sign is enough: a height of 2160 passes and 1080 doesn't, and the rank of the name also
  // covers a picture whose size the engine never learned.
  if (_state.engine->videoSize().height() >= 1800 || Quality::qRank(request.item->name) == 4)
    Store::get().playbackNotes().noteUhdFailure();
}
