#include "store/personal/kept_of_source.h"

#include "media/episode_item.h"
#include "store/personal/keys.h"
#include "store/personal/seen_marks.h"
#include "store/storage/stored_json.h"

namespace {

/// Calls `visit(title)` for each, as it was kept.
void visitAll(const Household& home, const Source& source, const auto& visit) {
  for (const Profile& profile : home.profiles.all()) {
    const auto read = [&](QLatin1StringView subject) {
      return home.prefs.json(Keys::of(subject, source.id, profile.id));
    };
    for (const auto subject : {Keys::favorites, Keys::recentChannels})
      for (const MediaItem& item : itemsFromStored(read(subject))) visit(item);
    for (const LiveGroup& group : Stored::listOf<LiveGroup>(read(Keys::liveGroups)))
      for (const MediaItem& channel : group.channels) visit(channel);
    for (const auto subject : {Keys::history, Keys::upNext})
      for (const auto& entry : Stored::listOf<WatchEntry>(read(subject))) {
        MediaItem played{.kind = entry.kind, .id = entry.versionId, .name = entry.title};
        if (!entry.versionName.isEmpty()) played.raw.setText("_written", entry.versionName);
        if (!played.id.isEmpty()) visit(played);
        if (entry.kind != MediaKind::series) played.raw = {};
        played.id = entry.id;
        visit(played);
      }
    const SeenMarks marks(read(Keys::seen));
    for (const MediaKind kind : {MediaKind::vod, MediaKind::series})
      for (const MediaItem& title : marks.titles(kind)) visit(title);
  }
  for (const MediaKind kind : {MediaKind::live, MediaKind::vod, MediaKind::series})
    for (const MediaItem& title : home.numbers.named(source.id, kind)) visit(title);
}

/// How much is known of it.
auto rankOf(const MediaItem& title) {
  return std::tuple(!title.name.isEmpty(), title.raw.has("name"), title.raw.has("year"));
}

} // namespace

QList<MediaItem> KeptOfSource::titles(const Household& home, const Source& source, MediaKind kind) {
  QList<MediaItem> titles;
  QHash<QString, qsizetype> places;
  visitAll(home, source, [&](MediaItem title) {
    if (title.kind != kind) return;
    if (kind == MediaKind::series && EpisodeItem::split(title.id))
      title = EpisodeItem::seriesItem(title);
    if (const QString written = title.raw.text("_written"); !written.isEmpty())
      title.raw.setText("name", written);
    const auto place = places.constFind(title.id);
    if (place == places.cend()) {
      places.insert(title.id, titles.size());
      titles << title;
    } else if (rankOf(titles[*place]) < rankOf(title)) {
      titles[*place] = title;
    }
  });
  return titles;
}

QList<MediaItem> KeptOfSource::episodes(const Household& home, const Source& source) {
  QList<MediaItem> episodes;
  visitAll(home, source, [&](const MediaItem& title) {
    if (title.kind == MediaKind::series && EpisodeItem::split(title.id)) episodes << title;
  });
  return episodes;
}
