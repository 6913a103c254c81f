#include "store/personal/kept_of_source.h"

#include "media/episode_item.h"
#include "media/episode_number.h"
#include "media/quality.h"
#include "store/channel_prefs.h"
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
  return {title, version};
}

/// Its record has only the film's name. The version that was asked for tells which one that is.
MediaItem titleOfDownload(const Json& record, const MediaItem& stream) {
  const auto text = [&](const char* member) { return json::text(json::at(record, member)); };
  MediaItem title{.kind = kindFromName(text("kind")), .id = text("id"), .name = text("title")};
  if (title.kind != MediaKind::vod || stream.kind != title.kind) return title;
  const QString year = Quality::yearOf(stream);
  if (stream.id == title.id || year.isEmpty())
    title.raw.setText("_written", stream.writtenName());
  else
    title.raw.setText("year", year);
  return title;
}

} // namespace

KeptOfSource::KeptOfSource(const Household& home, const Source& source, MediaKind kind)
    : _sourceId(source.id), _kind(kind) {
  if (kind == MediaKind::live)
    visitChannels(home, source, [this](const MediaItem& channel) { _known << channel; });
  _known += home.numbers.named(source.id, kind); // last, as they lack their categories
  if (kind == MediaKind::live) return;
  for (const QString& profileId : profileIdsOf(home)) {
    const auto take = [&](QStringList& texts, QLatin1StringView subject) {
      if (const auto text = home.prefs.text(Keys::of(subject, source.id, profileId)))
        texts << *text;
    };
    take(_items, Keys::favorites);
    take(_entries, Keys::history);
    take(_entries, Keys::upNext);
    take(_marks, Keys::seen);
    take(_tracks, Keys::seriesTracks);
  }
  _downloads = home.prefs.text(Keys::downloads()).value_or(QString());
}

void KeptOfSource::visitAll(const auto& visit) const {
  const auto visitIfMeant = [&](const MediaItem& title) {
    if (title.kind == _kind && !title.id.isEmpty()) visit(title);
  };
  const auto read = [](const QString& text) { return json::parse(text).value_or(Json()); };
  for (const QString& text : _items)
    for (const MediaItem& item : itemsFromStored(read(text))) visitIfMeant(item);
  for (const QString& text : _entries)
    for (const auto& entry : Stored::listOf<WatchEntry>(read(text)))
      for (const MediaItem& title : titlesOf(entry)) visitIfMeant(title);
  for (const QString& text : _marks)
    for (const MediaItem& title : SeenMarks(read(text)).titles(_kind)) visitIfMeant(title);
  for (const QString& text : _tracks) visitIds(MediaKind::series, read(text), visitIfMeant);
  const Json downloads = read(_downloads);
  for (const Json& record : json::array(downloads)) {
    const auto text = [&](const char* member) { return json::text(json::at(record, member)); };
    if (text("src") != _sourceId) continue;
    const auto stream = MediaItem::fromStored(json::at(record, "stream"));
    if (!text("id").startsWith(u"rec_")) visitIfMeant(titleOfDownload(record, stream));
    visitIfMeant(stream);
  }
  for (const MediaItem& title : _known) visitIfMeant(title);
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

QStringList KeptOfSource::withNamelessEpisodes() const {
  QHash<QString, bool> isNamed;
  visitAll([&](const MediaItem& title) {
    if (EpisodeItem::split(title.id))
      isNamed[title.id] |= EpisodeNumber::in(title.name).has_value();
  });
  QStringList series;
  for (const auto& [id, hasName] : isNamed.asKeyValueRange())
    if (!hasName) series << EpisodeItem::seriesOf(id);
  series.removeDuplicates();
  return series;
}

QList<MediaItem> KeptOfSource::episodesOf(const QStringList& seriesIds) const {
  const auto isOfIt = [&](const QString& text) {
    return std::ranges::any_of(seriesIds,
                               [&](const QString& id) { return text.contains(id + u'_'); });
  };
  // A series' page asks this, and most series aren't kept.
  KeptOfSource some = *this;
  for (QStringList* texts : {&some._entries, &some._marks}) texts->removeIf(std::not_fn(isOfIt));
  if (!isOfIt(_downloads)) some._downloads.clear();
  some._items.clear();
  some._tracks.clear();
  QList<MediaItem> episodes;
  some.visitAll([&](const MediaItem& title) {
    if (EpisodeItem::split(title.id) && seriesIds.contains(EpisodeItem::seriesOf(title.id)))
      episodes << title;
  });
  return episodes;
}
