#include "store/personal/kept_of_source.h"

#include "media/episode_item.h"
#include "store/personal/keys.h"
#include "store/personal/seen_marks.h"
#include "store/storage/stored_json.h"

namespace {

/// There may be no profile yet.
QStringList profileIdsOf(const Household& home) {
  QStringList ids{home.profiles.currentId()};
  for (const Profile& profile : home.profiles.all())
    if (profile.id != ids.first()) ids << profile.id;
  return ids;
}

// These call `visit(title)` for each.

void visitIds(MediaKind kind, const Json& byId, const auto& visit) {
  for (const auto& entry : json::object(byId).items())
    visit(MediaItem{.kind = kind, .id = QString::fromStdString(entry.key())});
}

void visitNames(const ChannelPrefs::Names& names, const auto& visit) {
  for (const QString& id : names.ids())
    visit(MediaItem{.kind = MediaKind::live, .id = id, .name = names.value(id)});
}

void visitChannels(const Household& home, const Source& source, const auto& visit) {
  for (const QString& profileId : profileIdsOf(home)) {
    const auto read = [&](QLatin1StringView subject) {
      return home.prefs.json(Keys::of(subject, source.id, profileId));
    };
    for (const auto subject : {Keys::favorites, Keys::recentChannels})
      for (const MediaItem& item : itemsFromStored(read(subject))) visit(item);
    for (const LiveGroup& group : Stored::listOf<LiveGroup>(read(Keys::liveGroups)))
      for (const MediaItem& channel : group.channels) visit(channel);
    const Json& last = home.settings.get(setting::liveResume.of(profileId, source.id));
    visit(MediaItem::fromStored(json::at(last, "channel")));
  }
  const Json& screens = home.settings.get(setting::multiview.of(source.id));
  for (const MediaItem& channel : itemsFromStored(json::at(screens, "channels"))) visit(channel);
  const auto prefs =
      ChannelPrefs::fromJson(json::at(home.settings.get(setting::channelPrefs), source.syncKey()));
  visitNames(prefs.hidden(), visit);
  visitNames(prefs.providerNames(), visit);
  const Json reminders = home.prefs.json(Keys::reminders());
  for (const Json& reminder : json::array(reminders))
    if (json::text(json::at(reminder, "src")) == source.id)
      visit(MediaItem::fromStored(json::at(reminder, "ch")));
  // Earlier versions noted no names with these.
  for (const QString& id : prefs.names().ids()) visit(MediaItem{.kind = MediaKind::live, .id = id});
  for (const auto subject : {Keys::channelVolumes, Keys::guideShifts})
    visitIds(MediaKind::live, home.prefs.json(Keys::of(subject, source.id)), visit);
}

void visitWatched(const Household& home, const Source& source, const auto& visit) {
  for (const QString& profileId : profileIdsOf(home)) {
    const auto read = [&](QLatin1StringView subject) {
      return home.prefs.json(Keys::of(subject, source.id, profileId));
    };
    for (MediaItem& item : itemsFromStored(read(Keys::favorites))) {
      if (const QString written = item.raw.text("_written"); !written.isEmpty())
        item.raw.setText("name", written);
      visit(item);
    }
    for (const auto subject : {Keys::history, Keys::upNext})
      for (const auto& entry : Stored::listOf<WatchEntry>(read(subject))) {
        visit(MediaItem{.kind = entry.kind, .id = entry.id, .name = entry.title});
        if (!entry.versionId.isEmpty())
          visit(MediaItem{.kind = entry.kind,
                          .id = entry.versionId,
                          .name = entry.title,
                          .raw = Json{{"name", entry.versionName.toStdString()}}});
      }
    const SeenMarks marks(read(Keys::seen));
    for (const MediaKind kind : {MediaKind::vod, MediaKind::series})
      for (const MediaItem& title : marks.titles(kind)) visit(title);
    visitIds(MediaKind::series, read(Keys::seriesTracks), visit);
  }
  const Json downloads = home.prefs.json(Keys::downloads());
  for (const Json& record : json::array(downloads)) {
    const auto text = [&](const char* member) { return json::text(json::at(record, member)); };
    if (text("src") != source.id) continue;
    if (!text("id").startsWith(u"rec_"))
      visit(MediaItem{.kind = kindFromName(text("kind")), .id = text("id"), .name = text("title")});
    visit(MediaItem::fromStored(json::at(record, "stream")));
  }
}

/// Calls `visit(title)` for each, as it was kept.
void visitAll(const Household& home, const Source& source, MediaKind kind, const auto& visit) {
  const auto visitIfMeant = [&](const MediaItem& title) {
    if (title.kind == kind && !title.id.isEmpty()) visit(title);
  };
  if (kind == MediaKind::live)
    visitChannels(home, source, visitIfMeant);
  else
    visitWatched(home, source, visitIfMeant);
  for (const MediaItem& title : home.numbers.named(source.id, kind)) visitIfMeant(title);
}

/// How much is known of it.
auto rankOf(const MediaItem& title) {
  return std::tuple(!title.name.isEmpty(), title.raw.has("name"), title.raw.has("year"));
}

} // namespace

QList<MediaItem> KeptOfSource::titles(const Household& home, const Source& source, MediaKind kind) {
  QList<MediaItem> titles;
  QHash<QString, qsizetype> places;
  visitAll(home, source, kind, [&](MediaItem title) {
    if (kind == MediaKind::series && EpisodeItem::split(title.id))
      title = EpisodeItem::seriesItem(title);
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
  visitAll(home, source, MediaKind::series, [&](const MediaItem& title) {
    if (EpisodeItem::split(title.id)) episodes << title;
  });
  return episodes;
}
