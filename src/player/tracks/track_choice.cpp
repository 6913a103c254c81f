#include "player/tracks/track_choice.h"

#include "diagnostics/telemetry.h"
#include "media/episode_item.h"
#include "playback/playback.h"
#include "player/tracks/audio_description.h"
#include "player/tracks/track_languages.h"
#include "store/store.h"
#include "ui/texts/format.h"

#include <algorithm>

namespace {

using enum EngineTrack::Type;

const QString none = u"no"_qs;

PlaybackNotes::Track noteOf(EngineTrack::Type type) {
  return type == Audio ? PlaybackNotes::Track::Audio : PlaybackNotes::Track::Subtitles;
}

/// A stream that is opened again may come in another container, with its tracks in another order.
std::optional<QString> findAgain(const EngineTrack& kept, const QList<EngineTrack>& offered) {
  const auto isSame = [&](const EngineTrack& track) {
    return track.id == kept.id && track.language == kept.language && track.title == kept.title;
  };
  if (kept.id == none || kept.id == u"auto" || std::ranges::any_of(offered, isSame)) return kept.id;
  return pickTrack(offered, kept.language, kept.title);
}

} // namespace

TrackChoice::TrackChoice(Playback& playback) : _playback(playback) {
  connect(playback.engine(), &EnginePlayer::tracksChanged, this, &TrackChoice::onTracks);
  connect(&playback, &Playback::candidateOpening, this,
          [this] { _audio.made = _subtitles.made = _isSilent = false; });
  connect(&playback, &Playback::openSucceeded, this, [this] {
    if (_subtitleFile) attach(*_subtitleFile);
  });
}

void TrackChoice::onTracks(const EngineTracks& tracks) {
  if (!_playback.isAccepted()) return; // the engine may play for the next session by now
  _tracks = tracks;
  _audio.made = _audio.made || chooseByItself(Audio);
  _subtitles.made = _subtitles.made || chooseByItself(Subtitle);
  preferDescription();
  hearWhatJoins();
  emit tracksChanged();
}

bool TrackChoice::chooseByItself(Type type) {
  const QList<EngineTrack> offered = _tracks.of(type);
  if (offered.isEmpty()) return false;
  const auto& kept = decisionFor(type).kept;
  if (const auto id = kept ? findAgain(*kept, offered) : std::nullopt) {
    select(type, *id);
    return true;
  }

  Store& store = Store::get();
  const PlayRequest& playing = _playback.request();
  const QString seriesId = playing.seriesId();
  const auto remembered =
      seriesId.isEmpty()
          ? std::nullopt
          : store.playbackNotes().seriesTrack(playing.sourceId, seriesId, noteOf(type));
  if (!remembered) {
    const auto& preferred = type == Audio ? setting::prefAudioLang : setting::prefSubLang;
    if (const auto id = pickLanguage(offered, store.settings().get(preferred))) select(type, *id);
    return true;
  }
  const bool off = type == Subtitle && remembered->language == none;
  const auto id = off ? none : pickTrack(offered, remembered->language, remembered->label);
  if (id) select(type, *id);
  return id.has_value();
}

void TrackChoice::preferDescription() {
  if (_adPreferred || !isDescribable() || !Store::get().settings().get(setting::preferAd)) return;
  _adPreferred = true;
  const auto target = AudioDescription::toggleTarget(_tracks.of(Audio));
  if (target && !isDescribed()) keep(*target);
}

void TrackChoice::hearWhatJoins() {
  const QList<EngineTrack> sounds = _tracks.of(Audio);
  const bool joins = std::exchange(_isSilent, sounds.isEmpty()) && !sounds.isEmpty();
  const bool isWanted = !_audio.kept || _audio.kept->id != none;
  if (joins && isWanted && std::ranges::none_of(sounds, &EngineTrack::selected))
    select(Audio, sounds.first().id);
}

void TrackChoice::keep(const EngineTrack& track) {
  decisionFor(track.type) = {.kept = track, .made = true};
  select(track.type, track.id);
}

// The engine confirms a moment later; the next rule must see the choice at once.
void TrackChoice::select(Type type, const QString& id) {
  if (id != none && id == _tracks.selectedId(type)) return;
  _playback.engine()->selectTrack(type, id);
  if (id == u"auto") return;
  for (EngineTrack& track : _tracks.all)
    if (track.type == type) track.selected = track.id == id;
}

void TrackChoice::choose(const EngineTrack& track) {
  keep(track);
  emit tracksChanged();
  const PlayRequest& playing = _playback.request();
  if (playing.seriesId().isEmpty()) return;
  const MediaItem series = EpisodeItem::seriesItem(*playing.item);
  const bool off = track.type == Subtitle && track.id == none;
  Store::get().playbackNotes().rememberSeriesTrack(playing.sourceId, series, noteOf(track.type),
                                                   {off ? none : track.language, track.title});
}

Pending<bool> TrackChoice::addSubtitles(const SubtitleFile& file) {
  _subtitles.kept = {.type = Subtitle, .language = file.language, .title = file.title};
  _subtitleFile = file;
  return attach(file);
}

Pending<bool> TrackChoice::attach(const SubtitleFile& file) {
  const bool isChosen = _subtitles.kept && _subtitles.kept->title == file.title;
  _subtitles.made = _subtitles.made || isChosen;
  return _playback.engine()->command(
      {u"sub-add"_qs, file.path, isChosen ? u"select"_qs : u"auto"_qs, file.title, file.language});
}

bool TrackChoice::isDescribable() const {
  return std::ranges::any_of(_tracks.of(Audio), AudioDescription::isDescribed);
}

bool TrackChoice::isDescribed() const {
  return std::ranges::any_of(_tracks.of(Audio), [](const EngineTrack& track) {
    return track.selected && AudioDescription::isDescribed(track);
  });
}

void TrackChoice::toggleAudioDescription() {
  const auto target = AudioDescription::toggleTarget(_tracks.of(Audio));
  if (!target) return;
  keep(*target);
  Telemetry::event(u"audio_description"_qs, {{"on", isDescribed()}});
  emit tracksChanged();
}

QString TrackChoice::subtitleDelay() const {
  const double delay = _playback.tuning().subDelay();
  return (delay > 0 ? u"+"_qs : QString()) + Format::decimal(delay) + u's';
}

void TrackChoice::stepSubtitleDelay(int steps) {
  setSubtitleDelay(_playback.tuning().subDelay() + 0.1 * steps);
}

void TrackChoice::setSubtitleDelay(double seconds) {
  _playback.tuning().setSubDelay(std::clamp(qRound(seconds * 10), -100, 100) / 10.0);
  emit delayChanged();
}
