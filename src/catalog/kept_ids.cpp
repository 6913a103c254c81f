#include "catalog/kept_ids.h"

#include "base/worker.h"
#include "catalog/catalog.h"
#include "catalog/catalog_db.h"
#include "media/episode_item.h"
#include "media/episode_number.h"
#include "media/plain_words.h"
#include "media/quality.h"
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
        if (before.name == channel.name) continue;
        const bool isAnother = !before.name.isEmpty() && channelKey(before) != channelKey(channel);
        if (before.name.isEmpty() || isAnother) unnoted << channel;
        contradicts |= isAnother;
      }
      const auto [firstNamesake, lastNamesake] = byName.equal_range(channel.name);
      for (auto known = firstNamesake; known != lastNamesake; ++known)
        if ((*known)->categoryId == channel.categoryId) missed << lastIdOf(**known, last);
    }
    contradicts |= !seen.contains(missed); // it is there, but under another id
  }

  QList<MediaItem> kept;
  int found = 0;
  QList<MediaItem> unnoted; ///< as they are listed: it isn't known that they are called so
  bool contradicts = false;
};

/// "Sky News HD" may be "UK| Sky News FHD" by now; or that is its neighbour.
bool mayBeOne(const MediaItem& one, const MediaItem& other) {
  return nameKey(Quality::cleanTitle(one.name)) == nameKey(Quality::cleanTitle(other.name));
}

struct ChannelsToday {
  Ids ids;
  QSet<QString> renamed; ///< or gone
  bool hasMoved = false;
  bool isNewList = false;
};

struct ListedChannels {
  explicit ListedChannels(const QList<MediaItem>& all) {
    for (const MediaItem& channel : all) {
      byId.insert(channel.id, channel);
      byName[channelKey(channel)] << channel;
    }
  }
  bool isCalled(const QString& id, const QString& name) const {
    const auto channel = byId.constFind(id);
    return channel != byId.cend() && channelKey(*channel) == name;
  }

  QHash<QString, MediaItem> byId;
  QHash<QString, QList<MediaItem>> byName;
};

/// First what the list says as a whole, then where each channel is in it: by its id, whatever it is
/// called today; in a new list by its name. Of several with one name it is the one in its category.
ChannelsToday channelsToday(QList<MediaItem> kept, const Ids& last, const QList<MediaItem>& all) {
  const ListedChannels listed(all);
  std::ranges::sort(kept, {}, [](const MediaItem& channel) { // panels count upwards
    const QString id = TitleIds::plainId(channel.id);
    return std::pair(id.size(), id);
  });
  const auto isInPlace = [&](const MediaItem& channel) {
    return listed.isCalled(lastIdOf(channel, last), channelKey(channel));
  };
  const auto isRestyled = [&](const MediaItem& channel) {
    const auto there = listed.byId.constFind(lastIdOf(channel, last));
    return there != listed.byId.cend() && mayBeOne(*there, channel);
  };
  QSet<QString> taken;
  int elsewhere = 0, nowhere = 0;
  for (const MediaItem& channel : std::as_const(kept))
    if (isInPlace(channel))
      taken << lastIdOf(channel, last);
    else if (!channel.name.isEmpty() && !isRestyled(channel))
      ++(listed.byName.contains(channelKey(channel)) ? elsewhere : nowhere);
  const bool isNewList = elsewhere > 2 && elsewhere > std::max<qsizetype>(taken.size(), nowhere);
  const bool isWhole = 3 * nowhere < kept.size();
  if (isNewList) taken.clear();
  const auto isAdrift = [&](const MediaItem& channel) {
    return isNewList || lastIdOf(channel, last) == TitleIds::idOfNone(channel.id);
  };

  // Where kept categories are today: what is in place tells it, and the names of what is adrift.
  QHash<QString, QHash<QString, int>> votes;
  for (const MediaItem& channel : std::as_const(kept)) {
    if (channel.categoryId.isEmpty()) continue;
    QSet<QString> places;
    for (const MediaItem& each : listed.byName.value(channelKey(channel)))
      if (isAdrift(channel) || each.id == lastIdOf(channel, last)) places << each.categoryId;
    for (const QString& place : std::as_const(places)) ++votes[channel.categoryId][place];
  }

  ChannelsToday today{.isNewList = isNewList};
  for (const MediaItem& channel : std::as_const(kept)) {
    QString& id = today.ids[channel.id];
    id = lastIdOf(channel, last);
    const bool stays = !isNewList && (isInPlace(channel) || isRestyled(channel));
    if (stays || channel.name.isEmpty()) continue;
    const QList<MediaItem> namesakes = listed.byName.value(channelKey(channel));
    const auto its = votes.value(channel.categoryId);
    const auto rankOf = [&](const MediaItem& each) {
      return std::pair(its.value(each.categoryId), each.categoryId == channel.categoryId);
    };
    const bool isAlone = isWhole && namesakes.size() == 1 && its.isEmpty() &&
                         (channel.categoryId.isEmpty() || last.contains(channel.id));
    const MediaItem* best = nullptr;
    for (const MediaItem& each : namesakes) {
      const bool mayBeIt = isAdrift(channel) ? isWhole || its.value(each.categoryId) > 1
                                             : isAlone || rankOf(each) > std::pair(0, false);
      if (mayBeIt && !taken.contains(each.id) && (!best || rankOf(*best) < rankOf(each)))
        best = &each;
    }
    if (best) {
      today.hasMoved |= best->id != id;
      id = best->id;
      taken << id;
    } else if (!isRestyled(channel)) {
      today.renamed << channel.id;
      if (isNewList) id = TitleIds::idOfNone(channel.id);
    }
  }
  return today;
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
  // Where titles have new ids, one of another name is another title, and not renamed.
  if (today->isNewList())
    for (const QString& id : std::as_const(today->renamed)) today->ids[id] = TitleIds::idOfNone(id);
  if (today->moved > 0) co_await forgetWhatWasTold(source, kind);
  learn(source, kind, today->ids);
  if (today->isNewList() && source.describesTitles()) detach(askForChannels(source, 10min));
}

QCoro::Task<> KeptIds::followChannels(Source source, QList<MediaItem> listed, bool areAll) {
  Store& store = Store::get();
  if (!store.sources().byId(source.id)) co_return;
  const Ids last = store.titleIds().moved(source.id, MediaKind::live);
  const auto seen = co_await inBackground([=, all = store.kept(source, MediaKind::live)] {
    return ChannelsSeen(all.titles(), last, listed);
  });
  if (!store.sources().byId(source.id)) co_return;
  if (!seen.contradicts) store.titleIds().noteNames(source.id, seen.unnoted);
  // Providers rename channels, too, which isn't worth asking each time.
  if (!areAll && seen.contradicts) co_return co_await askForChannels(source, 12h);
  if (!areAll || (!seen.contradicts && seen.found >= seen.kept.size())) co_return;

  const auto today = co_await inBackground([=] { return channelsToday(seen.kept, last, listed); });
  if (!store.sources().byId(source.id)) co_return;
  if (today.isNewList) co_await forgetWhatWasTold(source, MediaKind::live);
  learn(source, MediaKind::live, today.ids);
  const bool isQuiet = !today.hasMoved && 2 * today.renamed.size() < seen.found;
  if (isQuiet) store.titleIds().noteNames(source.id, seen.unnoted);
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
    // Providers correct their numbers. Where they tell none, that is another episode's tomorrow.
    if (found == listed.end() && number)
      found = std::ranges::find_if(listed, [&](const Episode& episode) {
        return !episode.isCounted && EpisodeNumber::of(episode) == *number;
      });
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
