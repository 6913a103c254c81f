/*
 * Builds what the player needs from the records of the download queue, so that a title can play
 * from its file. One function answers for a given title, the other goes through the queue for the
 * lowest episode number above the current one. Either gives nothing when no fit record is found.
 */
#include "downloads/offline.h"

#include "downloads/downloads.h"
#include "media/episode_item.h"
#include "media/episode_number.h"
#include "store/store.h"

std::optional<PlayRequest> offlineRequest(const QString& id, const QString& sourceId,
                                          const QString& versionId) {
  const Download* record = Downloads::get().forId(id, sourceId);
  // The check of the file comes last, as it needs the key of a record that was found. A record
  // whose file has vanished is marked as failed by it.
  if (!record || (!versionId.isEmpty() && record->streamItem().id != versionId) ||
      !Downloads::get().verify(record->key()))
    return std::nullopt;
  const QString source = record->sourceId.isEmpty() ? sourceId : record->sourceId;
  const auto begun = Store::get().history().resumeFor(id, source);
  // A title that was watched to its end starts again at 0.
  const bool goesOn = begun && !begun->isFinished();
  return PlayRequest{.title = record->title,
                     .url = record->address(),
                     .item = record->item(),
                     .sourceId = source,
                     .startSeconds = goesOn ? int(begun->positionSeconds) : 0,
                     .localFile = record->filePath};
}

std::optional<OfflineEpisode> offlineEpisodeAfter(const MediaItem& episode,
                                                  const QString& sourceId) {
  const auto own = EpisodeNumber::in(episode.name);
  if (!own) return std::nullopt;
  const Download* next = nullptr;
  EpisodeNumber least;
  for (const Download* other : Downloads::get().items()) {
    if (other->status != DlStatus::done || other->kind != MediaKind::series ||
        !other->matches(other->idToday(), sourceId) ||
        EpisodeItem::seriesOf(other->idToday()) != EpisodeItem::seriesOf(episode.id))
      continue;
    const auto number = EpisodeNumber::in(other->title);
    // Of two records with the same number the one met first stays, since an equal number is passed
    // over.
    if (!number || *number <= *own || (next && *number >= least)) continue;
    next = other;
    least = *number;
  }
  if (!next) return std::nullopt;
  // After episode 3, episode 4 of the same season sets the flag; with only episode 5 there, that
  // one is returned without it.
  return OfflineEpisode{next->item(), next->address(),
                        least == EpisodeNumber{own->season, own->episode + 1}};
}
