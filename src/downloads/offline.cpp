#include "downloads/offline.h"

#include "base/pattern.h"
#include "downloads/downloads.h"
#include "media/up_next.h"
#include "store/store.h"

namespace {

/// Season and episode, from "Dark — S1E3 · Secrets".
std::optional<std::pair<int, int>> numbersIn(const QString& name) {
  static const Pattern mark(uR"(— S(\d+)\s*E(\d+))");
  const Match match = mark.match(name);
  if (!match) return std::nullopt;
  return std::pair(match.text(1).toInt(), match.text(2).toInt());
}

} // namespace

std::optional<PlayRequest> offlineRequest(const QString& id, const QString& sourceId,
                                          const QString& versionId) {
  const Download* record = Downloads::get().forId(id, sourceId);
  if (!record || (!versionId.isEmpty() && record->streamItem().id != versionId) ||
      !Downloads::get().verify(record->key()))
    return std::nullopt;
  Store& store = Store::get();
  const bool isForeign = !record->matches(id, store.sources().currentId());
  const auto begun = isForeign ? std::nullopt : store.history().resumeFor(id);
  return PlayRequest{.title = record->title,
                     .url = record->address(),
                     .item = record->item(),
                     .startSeconds =
                         begun && !begun->isFinished() ? int(begun->positionSeconds) : 0,
                     .noBookkeeping = isForeign,
                     .localFile = record->filePath};
}

std::optional<OfflineEpisode> offlineEpisodeAfter(const MediaItem& episode,
                                                  const QString& sourceId) {
  const auto own = numbersIn(episode.name);
  if (!own) return std::nullopt;
  const Download* next = nullptr;
  std::pair<int, int> least;
  for (const Download* other : Downloads::get().items()) {
    if (other->status != DlStatus::done || other->kind != MediaKind::series ||
        !other->matches(other->id, sourceId) ||
        UpNext::seriesOf(other->id) != UpNext::seriesOf(episode.id))
      continue;
    const auto numbers = numbersIn(other->title);
    if (!numbers || *numbers <= *own || (next && *numbers >= least)) continue;
    next = other;
    least = *numbers;
  }
  if (!next) return std::nullopt;
  return OfflineEpisode{next->item(), next->address(),
                        least == std::pair(own->first, own->second + 1)};
}
