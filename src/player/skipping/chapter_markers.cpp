#include "player/skipping/chapter_markers.h"

#include "diagnostics/telemetry.h"
#include "playback/playback.h"
#include "player/skipping/intro_db.h"

ChapterMarkers::ChapterMarkers(Playback& playback) : _playback(playback) {
  if (playback.isLive()) return;
  connect(&playback, &Playback::candidateOpening, this, [this] {
    _open.end();
    _loaded = false;
    _timeline = {};
    emit changed();
  });
  connect(&playback, &Playback::suspended, this, [this] { _open.end(); });
  connect(&playback, &Playback::openSucceeded, this, &ChapterMarkers::loadOnce);
  connect(&playback, &Playback::changed, this, &ChapterMarkers::loadOnce);
}

void ChapterMarkers::loadOnce() {
  if (_playback.isAccepted() && _playback.isOpened() && _playback.duration() > 0 &&
      !std::exchange(_loaded, true))
    detach(load());
}

QCoro::Task<> ChapterMarkers::load() {
  const auto isCurrent = _open.now();
  const auto readProperty = [this](const QString& name) { return _playback.engine()->read(name); };
  const auto read = co_await ChapterTimeline::read(_playback.duration(), isCurrent, readProperty);
  if (!isCurrent()) co_return;

  const PlayRequest& request = _playback.request();
  const bool isEpisode = request.queue || request.is(MediaKind::series);
  _timeline = read;
  if (!isEpisode) _timeline.intro = _timeline.recap = std::nullopt;
  emit changed();
  if (isEpisode && !(read.intro && read.recap)) co_await askDatabases();
}

QCoro::Task<> ChapterMarkers::askDatabases() {
  const auto isCurrent = _open.now();
  const PlayRequest& request = _playback.request();
  const double duration = _playback.duration();
  const auto number = IntroDb::episodeOf(request.title);
  if (!request.item || !number) co_return;
  const auto ids = co_await IntroDb::idsOf(*request.item, request.title, *number, duration);
  if (!isCurrent()) co_return;
  const IntroSegments found = co_await IntroDb::lookup(ids, *number, duration);
  if (!isCurrent()) co_return;

  Telemetry::event(u"intro_lookup"_qs, {{"src", found.src}, {"intro", found.intro ? 1 : 0}});
  if (!_timeline.intro) _timeline.intro = found.intro;
  if (!_timeline.recap) _timeline.recap = found.recap;
  emit changed();
}

QVariantList ChapterMarkers::marks() const {
  return {_timeline.marks.begin(), _timeline.marks.end()};
}

QVariantList ChapterMarkers::spans() const {
  const double whole = _playback.duration();
  QVariantList spans;
  for (const auto& span : {_timeline.intro, _timeline.recap, _timeline.credits})
    if (span && whole > 0)
      spans << QVariantMap{{"start", span->start / whole}, {"end", span->end / whole}};
  return spans;
}

QString ChapterMarkers::nameAt(double fraction) const {
  return _timeline.nameAt(std::round(fraction * int(_playback.duration())));
}
