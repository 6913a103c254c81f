#include "store/personal/kept_of_source.h"

#include "media/episode_item.h"
#include "store/personal/keys.h"
#include "store/personal/seen_marks.h"
#include "store/storage/stored_json.h"

namespace {

/// How much is known of it.
auto rankOf(const MediaItem& title) {
  return std::tuple(!title.name.isEmpty(), title.raw.has("name"), title.raw.has("year"));
}

/// What was watched, and with a film its version, which has an id of its own.
QList<MediaItem> titlesOf(const WatchEntry& entry) {
  MediaItem title{.kind = entry.kind, .id = entry.id, .name = entry.title};
  MediaItem version = title;
  if (!entry.versionName.isEmpty()) version.raw.setText("_written", entry.versionName);
  if (entry.kind == MediaKind::series) return {version};
  version.id = entry.versionId;
  return version.id.isEmpty() ? QList{title} : QList{title, version};
}

} // namespace

KeptOfSource::KeptOfSource(const Household& home, const Source& source, MediaKind kind)
    : _kind(kind), _named(home.numbers.named(source.id, kind)) {
  QStringList profileIds{home.profiles.currentId()}; // there may be no profile yet
  for (const Profile& profile : home.profiles.all())
    if (profile.id != profileIds.first()) profileIds << profile.id;
  for (const QString& profileId : std::as_const(profileIds)) {
    const auto take = [&](QStringList& texts, QLatin1StringView subject) {
      if (const auto text = home.prefs.text(Keys::of(subject, source.id, profileId)))
        texts << *text;
    };
    take(_items, Keys::favorites);
    if (kind == MediaKind::live) {
      take(_items, Keys::recentChannels);
      take(_groups, Keys::liveGroups);
    } else {
      take(_entries, Keys::history);
      take(_entries, Keys::upNext);
      take(_marks, Keys::seen);
    }
  }
}

void KeptOfSource::visitAll(const auto& visit) const {
  const auto read = [](const QString& text) { return json::parse(text).value_or(Json()); };
  const auto visitOfKind = [&](const QList<MediaItem>& titles) {
    for (const MediaItem& title : titles)
      if (title.kind == _kind) visit(title);
  };
  for (const QString& text : _items) visitOfKind(itemsFromStored(read(text)));
  for (const QString& text : _groups)
    for (const LiveGroup& group : Stored::listOf<LiveGroup>(read(text)))
      visitOfKind(group.channels);
  for (const QString& text : _entries)
    for (const auto& entry : Stored::listOf<WatchEntry>(read(text))) visitOfKind(titlesOf(entry));
  for (const QString& text : _marks) visitOfKind(SeenMarks(read(text)).titles(_kind));
  visitOfKind(_named);
}

QList<MediaItem> KeptOfSource::titles() const {
  QList<MediaItem> titles;
  QHash<QString, qsizetype> places;
  visitAll([&](MediaItem title) {
    if (_kind == MediaKind::series && EpisodeItem::split(title.id))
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

QList<MediaItem> KeptOfSource::episodesOf(const QStringList& seriesIds) const {
  const auto isOfIt = [&](const QString& text) {
    return std::ranges::any_of(seriesIds,
                               [&](const QString& id) { return text.contains(id + u'_'); });
  };
  // A series' page asks this, and most series aren't kept.
  KeptOfSource some = *this;
  for (QStringList* texts : {&some._entries, &some._marks}) texts->removeIf(std::not_fn(isOfIt));
  some._items.clear();
  QList<MediaItem> episodes;
  some.visitAll([&](const MediaItem& title) {
    if (EpisodeItem::split(title.id) && seriesIds.contains(EpisodeItem::seriesOf(title.id)))
      episodes << title;
  });
  return episodes;
}
