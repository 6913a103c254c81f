#include "store/personal/kept_of_source.h"

#include "media/episode_item.h"
#include "media/quality.h"
#include "store/channel_prefs.h"
#include "store/personal/channel_data.h"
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
    : KeptOfSource(source.id, kind) {
  const auto take = [&](QStringList& texts, const QString& key) {
    if (const auto text = home.prefs.text(key)) texts << *text;
  };
  for (const QString& profileId : profileIdsOf(home)) {
    const auto takeOwn = [&](QStringList& texts, QLatin1StringView subject) {
      take(texts, Keys::of(subject, source.id, profileId));
    };
    takeOwn(_favorites, Keys::favorites);
    if (kind == MediaKind::live) {
      takeOwn(_recentChannels, Keys::recentChannels);
      takeOwn(_groups, Keys::liveGroups);
      const Json& last = home.settings.get(setting::liveResume.of(profileId, source.id));
      _ofSettings << MediaItem::fromStored(json::at(last, "channel"));
    } else {
      takeOwn(_entries, Keys::history);
      takeOwn(_entries, Keys::upNext);
      takeOwn(_marks, Keys::seen);
      if (kind == MediaKind::series) takeOwn(_ids, Keys::seriesTracks);
    }
  }
  if (kind == MediaKind::live) {
    takeArrangements(home, source);
    take(_ids, Keys::of(Keys::channelVolumes, source.id));
    take(_ids, ChannelData::shiftsKey(home.prefs, source.id));
    take(_reminders, Keys::reminders());
  } else {
    take(_downloads, Keys::downloads());
  }
  take(_names, Keys::of(Keys::titleIds, source.id));
}

void KeptOfSource::takeArrangements(const Household& home, const Source& source) {
  const Json& screens = home.settings.get(setting::multiview.of(source.id));
  _ofSettings += itemsFromStored(json::at(screens, "channels"));
  const auto prefs =
      ChannelPrefs::fromJson(json::at(home.settings.get(setting::channelPrefs), source.syncKey()));
  const auto add = [this](const QString& id, const QString& name) {
    _ofSettings.append({.kind = MediaKind::live, .id = id, .name = name});
  };
  for (const auto* names : {&prefs.hidden(), &prefs.providerNames()})
    for (const QString& id : names->ids()) add(id, names->value(id));
  // Earlier versions noted no names with these.
  for (const QString& id : prefs.names().ids()) add(id, {});
}

void KeptOfSource::visitAll(const auto& visit) const {
  const auto visitIfMeant = [&](const MediaItem& title) {
    if (title.kind == _kind && !title.id.isEmpty()) visit(title);
  };
  const auto read = [](const QString& text) { return json::parse(text).value_or(Json()); };
  const auto isOfSource = [this](const Json& record) {
    return json::text(json::at(record, "src")) == _sourceId;
  };
  for (const QString& text : _favorites + _recentChannels)
    for (const MediaItem& item : itemsFromStored(read(text))) visitIfMeant(item);
  for (const QString& text : _groups)
    for (const LiveGroup& group : Stored::listOf<LiveGroup>(read(text)))
      for (const MediaItem& channel : group.channels) visitIfMeant(channel);
  for (const MediaItem& title : _ofSettings) visitIfMeant(title);
  for (const QString& text : _entries)
    for (const auto& entry : Stored::listOf<WatchEntry>(read(text)))
      for (const MediaItem& title : titlesOf(entry)) visitIfMeant(title);
  for (const QString& text : _marks)
    for (const MediaItem& title : SeenMarks(read(text)).titles(_kind)) visitIfMeant(title);
  for (const QString& text : _ids) {
    const Json values = read(text);
    for (const auto& value : json::object(values).items())
      visitIfMeant({.kind = _kind, .id = QString::fromStdString(value.key())});
  }
  for (const QString& queue : _downloads) {
    const Json records = read(queue);
    for (const Json& record : json::array(records)) {
      const auto text = [&](const char* member) { return json::text(json::at(record, member)); };
      if (!isOfSource(record)) continue;
      const auto stream = MediaItem::fromStored(json::at(record, "stream"));
      if (!text("id").startsWith(u"rec_")) visitIfMeant(titleOfDownload(record, stream));
      visitIfMeant(stream);
    }
  }
  for (const QString& text : _reminders) {
    const Json reminders = read(text);
    for (const Json& reminder : json::array(reminders))
      if (isOfSource(reminder)) visitIfMeant(MediaItem::fromStored(json::at(reminder, "ch")));
  }
  // Last, as they tell the latest names.
  for (const QString& text : _names)
    for (const MediaItem& title : TitleIds::namedIn(read(text), _kind)) visitIfMeant(title);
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
  // Providers rename channels. Their latest names are noted, and the categories of some.
  if (_kind == MediaKind::live)
    for (const QString& text : _names)
      for (const MediaItem& channel : TitleIds::namedIn(json::parse(text).value_or(Json()), _kind))
        if (const auto place = places.constFind(channel.id); place != places.cend()) {
          titles[*place].name = channel.name;
          if (!channel.categoryId.isEmpty()) titles[*place].categoryId = channel.categoryId;
        }
  return titles;
}

QSet<QString> KeptOfSource::chosenChannels() const {
  KeptOfSource chosen(_sourceId, MediaKind::live);
  chosen._favorites = _favorites;
  chosen._groups = _groups;
  QSet<QString> ids;
  chosen.visitAll([&](const MediaItem& channel) { ids << channel.id; });
  return ids;
}

QStringList KeptOfSource::withNamelessEpisodes() const {
  QSet<QString> known;
  QHash<QString, bool> isNamed;
  visitAll([&](const MediaItem& title) {
    if (!title.name.isEmpty()) known << EpisodeItem::seriesOf(title.id);
    if (EpisodeItem::split(title.id)) isNamed[title.id] |= !title.name.isEmpty();
  });
  QStringList series;
  for (const auto& [id, hasName] : isNamed.asKeyValueRange())
    if (!hasName && known.contains(EpisodeItem::seriesOf(id))) series << EpisodeItem::seriesOf(id);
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
  for (QStringList* texts : {&some._entries, &some._marks, &some._downloads, &some._names})
    texts->removeIf(std::not_fn(isOfIt));
  some._favorites.clear();
  some._ids.clear();
  QList<MediaItem> episodes;
  some.visitAll([&](const MediaItem& title) {
    if (EpisodeItem::split(title.id) && seriesIds.contains(EpisodeItem::seriesOf(title.id)))
      episodes << title;
  });
  return episodes;
}
