/*
 * Decides under which id a title from another device is kept here, so that two titles with one id
 * don't mix. The constructor gathers the named titles of a source from the stored lists of every
 * profile and from the kept titles; idFor then looks them up by kind and plain id. Both sides
 * reduce an episode to its series first.
 */
#include "account/sync/titles_apart.h"

#include "media/episode_item.h"
#include "media/kept_title.h"
#include "store/personal/keys.h"
#include "store/personal/seen_marks.h"
#include "store/storage/stored_json.h"
#include "store/title_ids.h"

namespace {

/// An episode stands for its series.
MediaItem wholeTitle(MediaKind kind, const QString& id, const QString& name) {
  const MediaItem title{.kind = kind, .id = id, .name = name};
  return kind == MediaKind::series && EpisodeItem::split(id) ? EpisodeItem::seriesItem(title)
                                                             : title;
}

} // namespace

TitlesApart::TitlesApart(const HouseholdCopy& home, const Source& source,
                         const QList<KeptOfSource>& kept) {
  for (const QString& profileId : home.profileIds()) {
    for (const MediaItem& item : itemsFromStored(home.read(Keys::favorites, source, profileId)))
      add(item.kind, item.id, item.name);
    for (const auto subject : {Keys::history, Keys::upNext})
      for (const auto& entry : Stored::listOf<WatchEntry>(home.read(subject, source, profileId)))
        add(entry.kind, entry.id, entry.title);
    const SeenMarks marks(home.read(Keys::seen, source, profileId));
    for (const MediaKind kind : {MediaKind::vod, MediaKind::series})
      for (const MediaItem& title : marks.titles(kind)) add(kind, title.id, title.name);
  }
  // Channels are renamed. Other devices know them by a stored name, or by the latest.
  for (const KeptOfSource& ofKind : kept)
    for (const MediaItem& title : ofKind.titles()) add(title.kind, title.id, title.name);
}

QString TitlesApart::idFor(MediaKind kind, const QString& id, const QString& name) const {
  const MediaItem meant = wholeTitle(kind, id, name);
  const auto [first, last] = _known.equal_range(itemKey(kind, TitleIds::plainId(meant.id)));
  // Without a name there is nothing to tell titles apart by, and without a known title under this
  // key nothing is in the way.
  if (name.isEmpty() || first == last) return id;
  bool isTaken = false;
  for (auto known = first; known != last; ++known) {
    // The copy takes the id that was asked about, so a difference in ids alone can't keep areOne
    // from matching the two.
    MediaItem ours = *known;
    ours.id = meant.id;
    if (ours.name == meant.name || KeptTitle::areOne(ours, meant))
      return known->id + id.sliced(meant.id.size());
    // Only the very same id counts as taken. A known title may share the plain id and yet have
    // another full one.
    isTaken |= known->id == meant.id;
  }
  return isTaken ? TitleIds::apartId(kind, id, name) : id;
}

void TitlesApart::add(MediaKind kind, const QString& id, const QString& name) {
  if (name.isEmpty()) return;
  const MediaItem title = wholeTitle(kind, id, name);
  const QString key = itemKey(kind, TitleIds::plainId(title.id));
  const auto [first, last] = _known.equal_range(key);
  const auto isIt = [&](const MediaItem& known) {
    return known.id == title.id && known.name == title.name;
  };
  // The multi-hash would store repeats, as from several episodes of one series or several
  // profiles. The same id with another name is a title of its own and goes in.
  if (std::none_of(first, last, isIt)) _known.insert(key, title);
}

QStringList tombKeysOfKept(Tomb::Area area, const Source& source, const QString& profileId,
                           MediaKind kind, const QString& id, const QString& name) {
  const QStringList keys = Tomb::title(area, source, profileId, kind, id);
  if (name.isEmpty()) return keys;
  // The plain id comes first, then the one that idFor would give the title if another had its
  // place.
  return keys + Tomb::title(area, source, profileId, kind, TitleIds::apartId(kind, id, name));
}
