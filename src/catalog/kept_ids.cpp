#include "catalog/kept_ids.h"

#include "base/worker.h"
#include "catalog/catalog.h"
#include "catalog/catalog_db.h"
#include "media/episode_item.h"
#include "media/episode_number.h"
#include "media/plain_words.h"
#include "store/personal/kept_of_source.h"
#include "store/store.h"

namespace {

/// How many lists with new ids have come in this run.
int newLists = 0;

using Ids = TitleIds::Ids;

void learn(const Source& source, MediaKind kind, const Ids& today) {
  Store& store = Store::get();
  const quint64 before = store.titleIds().revision();
  store.titleIds().learn(source.id, kind, today);
  if (store.titleIds().revision() == before) return;
  if (kind == MediaKind::live) emit store.recentChannelsChanged();
  store.notifyListeners(Topic::Favorites |
                        (kind == MediaKind::live ? Topic::Arrangements : Topic::History));
}

QString lastIdOf(const MediaItem& kept, const Ids& last) {
  return last.value(kept.id, TitleIds::plainId(kept.id));
}

/// A name that was kept may have been cut.
QString channelKey(const MediaItem& channel) { return nameKey(channel.name.trimmed().left(60)); }

/// What services and the provider have told of the former ids holds for other titles now.
QCoro::Task<> forgetWhatWasTold(Source source, MediaKind kind) {
  ++newLists;
  if (source.describesTitles()) co_await Store::get().cache().removeSource(source.id);
  emit NewIds::get().came(source.id, kind);
}

/// What a list of channels says of the kept ones.
struct ChannelsSeen {
  ChannelsSeen(QList<MediaItem> titles, const Ids& last, const QList<MediaItem>& listed)
      : kept(std::move(titles)) {
    QMultiHash<QString, const MediaItem*> expected, byName;
    for (const MediaItem& channel : kept) {
      expected.insert(lastIdOf(channel, last), &channel);
      if (!channel.categoryId.isEmpty()) byName.insert(channel.name, &channel);
    }
    QSet<QString> seen, missed;
    for (const MediaItem& channel : listed) {
      const auto [first, end] = expected.equal_range(channel.id);
      for (auto known = first; known != end; ++known) {
        ++found;
        seen << channel.id;
        const MediaItem& before = **known;
        if (before.name.isEmpty()) nameless << channel;
        contradicts |= !before.name.isEmpty() && before.name != channel.name &&
                       channelKey(before) != channelKey(channel);
      }
      const auto [firstNamesake, lastNamesake] = byName.equal_range(channel.name);
      for (auto known = firstNamesake; known != lastNamesake; ++known)
        if ((*known)->categoryId == channel.categoryId) missed << lastIdOf(**known, last);
    }
    contradicts |= !seen.contains(missed); // it is there, but under another id
  }

  QList<MediaItem> kept;
  int found = 0;
  QList<MediaItem> nameless; ///< as they are listed
  bool contradicts = false;
};

struct ChannelsToday {
  Ids ids;
  /// The id of one that has moved is another channel's.
  bool isNewList = false;
};

/// By their names. Of several with one name each is the one in its place.
ChannelsToday channelsToday(const QList<MediaItem>& kept, const Ids& last,
                            const QList<MediaItem>& listed) {
  QHash<QString, QList<MediaItem>> keptByName;
  for (const MediaItem& channel : kept)
    if (!channel.name.isEmpty()) keptByName[channelKey(channel)] << channel;
  QHash<QString, QList<MediaItem>> listedByName;
  QHash<QString, QString> names;
  for (const MediaItem& channel : listed) {
    const QString name = channelKey(channel);
    names.insert(channel.id, name);
    if (keptByName.contains(name)) listedByName[name] << channel;
  }

  Ids today;
  bool isNewList = false;
  QList<MediaItem> replaced; ///< what has their id is another channel
  for (auto [name, namesakes] : keptByName.asKeyValueRange()) {
    QList<MediaItem> places = listedByName.value(name);
    const auto isInPlace = [&, &name = name](const MediaItem& channel) {
      return names.value(lastIdOf(channel, last)) == name;
    };
    const bool areAll = places.size() == namesakes.size();
    if (std::ranges::all_of(namesakes, isInPlace)) {
      for (const MediaItem& channel : std::as_const(namesakes))
        today.insert(channel.id, lastIdOf(channel, last));
      continue;
    }
    // Panels count upwards.
    std::ranges::sort(namesakes, {}, [](const MediaItem& channel) {
      const QString id = TitleIds::plainId(channel.id);
      return std::pair(id.size(), id);
    });
    if (!areAll)
      for (const MediaItem& channel : std::as_const(namesakes))
        if (isInPlace(channel))
          places.removeIf(
              [&](const MediaItem& place) { return place.id == lastIdOf(channel, last); });
    for (const MediaItem& channel : std::as_const(namesakes)) {
      const QString before = lastIdOf(channel, last);
      const bool isReplaced = names.contains(before) && names.value(before) != name;
      const bool stays = !areAll && isInPlace(channel);
      if (stays || places.isEmpty()) {
        today.insert(channel.id, before);
        if (isReplaced) replaced << channel;
        continue;
      }
      auto place = std::ranges::find(places, channel.categoryId, &MediaItem::categoryId);
      if (areAll || place == places.end()) place = places.begin();
      today.insert(channel.id, place->id);
      places.erase(place);
      isNewList |= isReplaced;
    }
  }
  // Half a list lacks them. Otherwise they have only got another name.
  if (isNewList)
    for (const MediaItem& channel : std::as_const(replaced))
      today.insert(channel.id, TitleIds::idOfNone(channel.id));
  return {today, isNewList};
}

/// `Catalog` has them followed.
QCoro::Task<> askForChannels(Source source, Millis afterLast) {
  static auto& askedAt = *new QHash<QString, qint64>;
  const qint64 now = Clock::nowMs();
  if (now - askedAt.value(source.id) < afterLast.count() ||
      Store::get().kept(source, MediaKind::live).titles().isEmpty())
    co_return;
  askedAt.insert(source.id, now);
  if (!co_await Catalog(source).streams(MediaKind::live, Audience::unrestricted()))
    askedAt.insert(source.id, now - afterLast.count() + Millis(10min).count());
}

/// What episodes are that a series' viewers kept without a name: `labels` has their numbers by the
/// ids under which they are kept. One that is no longer listed has an empty one.
QCoro::Task<> noteNumbers(Source source, QStringList seriesIds, QHash<QString, QString> labels) {
  const QList<MediaItem> kept = co_await inBackground(
      [all = Store::get().kept(source, MediaKind::series)] { return all.titles(); });
  const auto series = std::ranges::find_if(kept, [&](const MediaItem& title) {
    return seriesIds.contains(title.id) && !title.name.isEmpty();
  });
  if (series == kept.end() || !Store::get().sources().byId(source.id)) co_return;
  TitleIds& ids = Store::get().titleIds();
  QList<MediaItem> named;
  for (const auto& [id, label] : labels.asKeyValueRange())
    named.append({.kind = MediaKind::series,
                  .id = ids.today(source.id, MediaKind::series, id),
                  .name = series->rawName() + (label.isEmpty() ? label : u" — "_qs + label)});
  ids.noteNames(source.id, named);
}

} // namespace

NewIds& NewIds::get() {
  static auto& ids = *new NewIds;
  return ids;
}

QCoro::Task<> KeptIds::nameWhatHasNone(Source source) {
  constexpr qsizetype mostSeries = 25;
  if (source.type != SourceType::xtream) co_return;
  for (const MediaKind kind : {MediaKind::vod, MediaKind::series}) {
    if (!Store::get().titleIds().moved(source.id, kind).isEmpty()) continue;
    const QList<MediaItem> kept =
        co_await inBackground([all = Store::get().kept(source, kind)] { return all.titles(); });
    QStringList nameless;
    for (const MediaItem& title : kept)
      if (title.name.isEmpty()) nameless << title.id;
    if (nameless.isEmpty()) continue;
    const auto names = co_await CatalogDb::writtenNames(source.id, kind, nameless);
    QList<MediaItem> named;
    for (const auto& [id, name] : names.asKeyValueRange())
      named << MediaItem{.kind = kind, .id = id, .name = name};
    Store::get().titleIds().noteNames(source.id, named);
  }
  if (!Store::get().titleIds().moved(source.id, MediaKind::series).isEmpty()) co_return;
  const QStringList series = co_await inBackground(
      [all = Store::get().kept(source, MediaKind::series)] { return all.withNamelessEpisodes(); });
  for (const QString& id : series.mid(0, mostSeries))
    std::ignore = co_await Catalog(source).seriesEpisodes(id); // which has them followed
}

QCoro::Task<> KeptIds::followTitles(Source source, MediaKind kind) {
  if (source.type == SourceType::m3u) co_return; // see `M3uIds`
  const QList<MediaItem> kept =
      co_await inBackground([all = Store::get().kept(source, kind)] { return all.titles(); });
  const auto last = Store::get().titleIds().moved(source.id, kind);
  auto today = co_await CatalogDb::idsToday(source.id, kind, kept, last);
  if (!today || !Store::get().sources().byId(source.id)) co_return;
  if (today->isNewList) {
    // Where titles have new ids, one of another name is another title, and not renamed.
    for (const QString& id : std::as_const(today->renamed)) today->ids[id] = TitleIds::idOfNone(id);
    co_await forgetWhatWasTold(source, kind);
  }
  learn(source, kind, today->ids);
  if (today->isNewList && source.describesTitles()) detach(askForChannels(source, 10min));
}

QCoro::Task<> KeptIds::followChannels(Source source, QList<MediaItem> listed, bool areAll) {
  Store& store = Store::get();
  if (!store.sources().byId(source.id)) co_return;
  const Ids last = store.titleIds().moved(source.id, MediaKind::live);
  const auto seen = co_await inBackground([=, all = store.kept(source, MediaKind::live)] {
    return ChannelsSeen(all.titles(), last, listed);
  });
  if (!store.sources().byId(source.id)) co_return;
  if (!seen.contradicts) store.titleIds().noteNames(source.id, seen.nameless);
  // Providers rename channels, too, which isn't worth asking each time.
  if (!areAll && seen.contradicts) co_return co_await askForChannels(source, 12h);
  if (!areAll || (!seen.contradicts && seen.found >= seen.kept.size())) co_return;

  const auto today = co_await inBackground([=] { return channelsToday(seen.kept, last, listed); });
  if (!store.sources().byId(source.id)) co_return;
  if (today.isNewList) co_await forgetWhatWasTold(source, MediaKind::live);
  learn(source, MediaKind::live, today.ids);
}

QString KeptIds::memoryKey(const Source& source, const QString& id) {
  return u"%1|%2|%3"_qs.arg(source.id, id, QString::number(newLists));
}

QCoro::Task<> KeptIds::followEpisodes(Source source, QString seriesId, QList<Episode> listed) {
  if (source.type == SourceType::m3u || listed.isEmpty()) co_return;
  const TitleIds& ids = Store::get().titleIds();
  const QStringList keptIds = ids.keptIds(source.id, MediaKind::series, seriesId);
  const QList<MediaItem> episodes = co_await inBackground(
      [=, all = Store::get().kept(source, MediaKind::series)] { return all.episodesOf(keptIds); });
  if (!Store::get().sources().byId(source.id)) co_return;
  Ids today;
  QHash<QString, QString> nameless;
  for (const MediaItem& kept : episodes) {
    const QString last = ids.today(source.id, MediaKind::series, kept.id);
    const auto number = EpisodeNumber::in(kept.name);
    if (!number && today.contains(kept.id)) continue;
    auto found = std::ranges::find(listed, EpisodeItem::split(last)->episode, &Episode::id);
    if (number && (found == listed.end() || EpisodeNumber::of(*found) != *number))
      if (const auto same = std::ranges::find(listed, *number, &EpisodeNumber::of);
          same != listed.end())
        found = same;
    const bool isListed = found != listed.end();
    if (isListed) today.insert(kept.id, seriesId + u'_' + found->id);
    if (number || (!isListed && !kept.name.isEmpty()))
      nameless.remove(kept.id);
    else
      nameless.insert(kept.id, isListed ? EpisodeNumber::of(*found).label() : QString());
  }
  learn(source, MediaKind::series, today);
  if (!nameless.isEmpty()) co_await noteNumbers(source, keptIds, nameless);
}
