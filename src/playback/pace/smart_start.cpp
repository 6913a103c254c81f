#include "playback/pace/smart_start.h"

#include "diagnostics/telemetry.h"
#include "playback/ahead/stored_start.h"
#include "relay/no_pause.h"
#include "relay/stored_title.h"
#include "store/store.h"

void SmartStart::arm() {
  end();
  const PlayRequest& request = _state.request;
  const QString sourceId = request.sourceId;
  if (!request.item || request.isLive() || !request.localFile.isEmpty() || sourceId.isEmpty())
    return;

  const auto memory = NoPauseMemory::stored();
  const auto series = memory.seriesOf(sourceId, request.seriesId());
  const double speed = memory.speedOf(sourceId);
  const auto begun = Store::get().history().resumeFor(request.item->id, sourceId);
  const double duration =
      begun && begun->durationSeconds > 0 ? double(begun->durationSeconds) : series.seconds;
  const double lead = NoPause::lead(series.rate, speed, duration - request.startSeconds);
  if (Pace pace = _pauseWait.pace(); lead > std::exchange(pace.lead, lead))
    _pauseWait.setPace(pace);

  const bool knownSlow = lead > 0 || Store::get().playbackNotes().slowSourceRecently(sourceId);
  const bool startIsStored = _opener.usesRelay() && storedStartBytes(request) >= 96 * MiB;
  if (_used || !knownSlow || startIsStored || !_state.wantPlaying || _opener.candidateIndex() != 0)
    return;

  _used = _active = true;
  const double target = std::round(std::max(lead, 30.0));
  _state.engine->set(u"cache-pause-initial"_qs, u"yes"_qs);
  _pauseWait.setForStart(target);
  Telemetry::event(u"smart_start"_qs, {{"kind", request.kindName()}, {"lead", int(target)}});
  _capTimer.once(capFor(speed > 0 ? target * series.rate / speed : 0, lead), [this] {
    if (_state.buffering || !_state.opened) _pauseWait.settleForCushion();
    end();
  });
}

void SmartStart::end() {
  if (!std::exchange(_active, false)) return;
  _capTimer.stop();
  _state.engine->set(u"cache-pause-initial"_qs, u"no"_qs);
  _pauseWait.setForStart(std::nullopt);
}

Millis SmartStart::capFor(double fill, double lead) {
  if (lead <= 0 || fill <= 0) return 15s;
  return qRound(std::clamp(1.4 * fill + 5, 5.0, 15.0)) * 1s;
}
