#include "store/personal/playback_notes.h"

#include "store/personal/keys.h"
#include "store/storage/stored_json.h"

namespace {

const QString uhdKey = u"tavlo_uhd_fail_v1"_qs;
constexpr size_t mostSeries = 200;

QString letterOf(PlaybackNotes::Track track) {
  return track == PlaybackNotes::Track::Audio ? u"a"_qs : u"s"_qs;
}

} // namespace

std::optional<PlaybackNotes::TrackChoice>
PlaybackNotes::seriesTrack(const QString& sourceId, const QString& seriesId, Track track) const {
  const Json all = _household.prefs.json(_household.key(Keys::seriesTracks, sourceId));
  for (const QString& id : _household.titleIds.keptIds(sourceId, MediaKind::series, seriesId))
    if (const Json& choice = json::at(json::at(all, id), letterOf(track)); choice.is_object())
      return TrackChoice{json::text(json::at(choice, "l")), json::text(json::at(choice, "t"))};
  return std::nullopt;
}

void PlaybackNotes::rememberSeriesTrack(const QString& sourceId, const MediaItem& series,
                                        Track track, const TrackChoice& choice) {
  if (!_household.sources.byId(sourceId)) return;
  _household.titleIds.noteName(sourceId, series);
  const QString id = _household.titleIds.toKeep(sourceId, series).id;
  const QString key = _household.key(Keys::seriesTracks, sourceId);
  const Json all = _household.prefs.json(key);
  const Json ofSeries = Stored::with(json::at(all, id), letterOf(track),
                                     {{"l", choice.language}, {"t", choice.label}});
  _household.prefs.setJson(key, Stored::withNewest(all, id, ofSeries, mostSeries));
}

void PlaybackNotes::noteSlowSource(const QString& sourceId) {
  _household.prefs.setInteger(Keys::slowSource(sourceId), Clock::nowMs());
}

bool PlaybackNotes::slowSourceRecently(const QString& sourceId) const {
  return isYoungerThan(Keys::slowSource(sourceId), std::chrono::days(7));
}

void PlaybackNotes::noteUhdFailure() { _household.prefs.setInteger(uhdKey, Clock::nowMs()); }

bool PlaybackNotes::uhdFailedRecently() const {
  return isYoungerThan(uhdKey, std::chrono::days(60));
}

bool PlaybackNotes::isYoungerThan(const QString& key, Millis age) const {
  const auto noted = _household.prefs.integer(key);
  return noted && Clock::nowMs() - *noted < age.count();
}
