/*
 * Turns decoder errors in the engine's log into a switch to another audio track, or into the
 * `noSound` call once no track is left. `onLog` feeds the burst detector; a burst that comes
 * before the open has succeeded is only kept in `_pending`, and `openSucceeded` acts on it.
 * `onTracks` remembers the last selected track, from which `fallBack` knows which one failed.
 */
#include "playback/health/audio_fallback.h"

#include "base/app_log.h"
#include "diagnostics/telemetry.h"

namespace {

constexpr Millis burstWindow = 3s;
constexpr int burstErrors = 10;
constexpr auto audio = EngineTrack::Type::Audio;

} // namespace

bool AudioErrorBurst::note(Millis now, bool fatal) {
  _errors.append(now);
  _errors.removeIf([now](Millis time) { return now - time > burstWindow; });
  // Ten errors spread over 2.7 s make a burst at the tenth; a fatal one doesn't wait for the
  // count.
  if (!fatal && _errors.size() < burstErrors) return false;
  // Even a fatal error is held back here, but it stays in `_errors` and counts towards the next
  // burst.
  if (_lastBurst && now - *_lastBurst < burstWindow) return false;
  _lastBurst = now;
  _errors.clear();
  return true;
}

std::optional<QString> nextAudioTrack(const QList<EngineTrack>& tracks,
                                      const QSet<QString>& tried) {
  for (const auto& track : tracks)
    if (!tried.contains(track.id)) return track.id;
  return std::nullopt;
}

AudioFallback::AudioFallback(const PlaybackState& state, std::function<void()> noSound)
    : _state(state), _noSound(std::move(noSound)) {}

// `_gaveUp` is left alone, so a later attempt can't call `noSound` again.
void AudioFallback::newAttempt() {
  _errors.reset();
  _lastSelected.clear();
  _tried.clear();
  _pending = false;
}

void AudioFallback::openSucceeded() {
  if (std::exchange(_pending, false)) fallBack();
}

void AudioFallback::onLog(const EngineLogLine& line) {
  if (!_state.accepted || !line.isError() || line.prefix != u"ad") return;
  const bool fatal = line.text.contains(u"Could not open codec") ||
                     line.text.contains(u"Failed to initialize a decoder");
  if (!_errors.note(Clock::steady(), fatal)) return;
  if (_state.opened)
    fallBack();
  else
    _pending = true;
}

void AudioFallback::onTracks(const EngineTracks& tracks) {
  // "no" would overwrite the id of the very track that failed.
  if (const auto id = tracks.selectedId(audio); id != u"no") _lastSelected = id;
}

void AudioFallback::fallBack() {
  const auto tracks = _state.engine->tracks().of(audio);
  auto current = _lastSelected;
  if (current.isEmpty() && !tracks.isEmpty()) {
    // It failed before any list showed it selected: it was the engine's own choice.
    const auto preferred = std::ranges::find_if(tracks, &EngineTrack::isDefault);
    current = (preferred != tracks.end() ? *preferred : tracks.first()).id;
  }
  _tried.insert(current);

  // With tracks 1, 2 and 3 where 2 fails, 1 comes next, then 3: the search starts from the top
  // each time and `_tried` skips what has failed.
  if (const auto next = nextAudioTrack(tracks, _tried)) {
    _tried.insert(_lastSelected = *next);
    AppLog::add(u"audio"_qs, u"fallback %1 -> %2"_qs.arg(current, *next));
    Telemetry::event(u"audio_fallback"_qs,
                     {{"result", "switch"}, {"live", _state.isLive()}, {"n", _tried.size()}});
    _state.engine->selectTrack(audio, *next);
  } else if (!std::exchange(_gaveUp, true)) {
    Telemetry::event(u"audio_fallback"_qs, {{"result", "none"}, {"live", _state.isLive()}});
    _noSound();
  }
}
