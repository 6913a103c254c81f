#include "catalog/kept_ids.h"

#include "base/worker.h"
#include "catalog/catalog.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_refresh.h"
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
  ChannelsSeen(QList<MediaItem> titles, const Ids& last, const QList<MediaItem>& listed,
               bool areAll)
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
        const bool isAnother = !before.name.isEmpty() && before.name != channel.name &&
                               channelKey(before) != channelKey(channel);
        // A category may also list channels of others.
        const bool hasOtherCategory =
            before.categoryId.isEmpty() || (areAll && before.categoryId != channel.categoryId);
        if (isAnother || before.name.isEmpty() || hasOtherCategory) unnoted << channel;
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
  QList<MediaItem> unnoted; ///< as they are listed: their names or categories aren't known
  bool contradicts = false;
};

/// Where the kept channels are in a list of all.
struct ChannelsToday {
  Ids ids;
  bool isNewList = false;
  bool hasMoved = false;
  int lost = 0; ///< Under their ids is nothing, or something of another name.
  /// All of them, in the categories of a new list.
  QList<MediaItem> channels;
};

/// An id holds, whatever its channel is called today, until the list as a whole says that its ids
/// are new: then the names decide. Of several namesakes it is the one in the kept one's category.
class ChannelSearch {
public:
  /// `listed` must outlive it.
  ChannelSearch(QList<MediaItem> kept, const QSet<QString>& chosen, const Ids& last,
                const QList<MediaItem>& listed)
      : _kept(std::move(kept)), _chosen(chosen), _last(last) {
    std::ranges::sort(_kept, {}, [](const MediaItem& channel) { // panels count upwards
      const QString id = TitleIds::plainId(channel.id);
      return std::pair(id.size(), id);
    });
    for (const MediaItem& channel : listed) {
      _byId.insert(channel.id, &channel);
      _byName[channelKey(channel)] << &channel;
    }
  }

  ChannelsToday run() {
    judgeList();
    if (_today.isNewList) findCategories();
    for (const MediaItem& channel : std::as_const(_kept)) place(channel);
    return _today;
  }

private:
  const MediaItem* underItsId(const MediaItem& channel) const {
    return _byId.value(lastIdOf(channel, _last));
  }
  bool isInPlace(const MediaItem& channel) const {
    const MediaItem* const there = underItsId(channel);
    return there && channelKey(*there) == channelKey(channel);
  }
  /// "Sky News HD" may be "UK| Sky News FHD" by now; or that is its neighbour.
  bool isRestyled(const MediaItem& channel) const {
    const auto name = [](const MediaItem& of) { return nameKey(Quality::cleanTitle(of.name)); };
    const MediaItem* const there = underItsId(channel);
    return there && name(*there) == name(channel);
  }

  /// Event channels are called after what is on, and nowhere the next day. Whoever watches many of
  /// them has chosen others, which tell alone if nearly all are elsewhere: on an ordinary night
  /// some have been put up again, and half a list has some namesakes.
  void judgeList() {
    int elsewhere = 0, nowhere = 0, chosenElsewhere = 0, otherChosen = 0;
    for (const MediaItem& channel : std::as_const(_kept)) {
      const bool isChosen = _chosen.contains(channel.id);
      if (isInPlace(channel)) {
        _taken << lastIdOf(channel, _last);
        otherChosen += isChosen;
      } else if (!channel.name.isEmpty() && !isRestyled(channel)) {
        const bool isListed = _byName.contains(channelKey(channel));
        ++(isListed ? elsewhere : nowhere);
        if (isChosen) ++(isListed ? chosenElsewhere : otherChosen);
      }
    }
    const auto areMost = [this](int moved, int others) {
      return moved > 2 && moved > std::max<qsizetype>(_taken.size(), others);
    };
    _today.isNewList = areMost(elsewhere, nowhere) || areMost(chosenElsewhere, 4 * otherChosen);
    if (_today.isNewList) _taken.clear();
  }

  /// A new list's categories have new ids, too. The names of their channels tell where they are:
  /// mostly as far from the former ones as all others.
  void findCategories() {
    QHash<int, int> distances;
    int found = 0;
    for (const MediaItem& channel : std::as_const(_kept)) {
      QSet<QString> places;
      for (const MediaItem* each : _byName.value(channelKey(channel))) places << each->categoryId;
      found += !places.isEmpty();
      for (const QString& place : std::as_const(places)) {
        ++_categories[channel.categoryId][place];
        ++distances[place.toInt() - channel.categoryId.toInt()];
      }
    }
    for (const auto& [distance, count] : distances.asKeyValueRange())
      if (2 * count > found) _distance = distance;
  }

  QString categoryToday(const MediaItem& channel) const {
    if (!_today.isNewList) return channel.categoryId;
    bool isCounted = false;
    const int former = channel.categoryId.toInt(&isCounted);
    if (_distance) return isCounted ? QString::number(former + *_distance) : channel.categoryId;
    const QHash<QString, int> its = _categories.value(channel.categoryId);
    const auto most = std::ranges::max_element(its);
    return most == its.end() ? channel.categoryId : most.key();
  }

  /// Under another id; null if it isn't listed.
  const MediaItem* find(const MediaItem& channel) const {
    QList<const MediaItem*> namesakes = _byName.value(channelKey(channel));
    namesakes.removeIf([this](const MediaItem* each) { return _taken.contains(each->id); });
    const auto found = std::ranges::find(namesakes, categoryToday(channel), &MediaItem::categoryId);
    if (found != namesakes.end()) return *found;
    // One or two kept channels can't tell whether the list is new. Earlier versions kept some
    // without a category.
    const bool mayBeAnywhere =
        _today.isNewList ? channel.categoryId.isEmpty() : _kept.size() < 3 && underItsId(channel);
    return mayBeAnywhere && namesakes.size() == 1 ? namesakes.first() : nullptr;
  }

  void place(const MediaItem& channel) {
    QString& id = _today.ids[channel.id];
    id = lastIdOf(channel, _last);
    const bool stays = !_today.isNewList && (isInPlace(channel) || isRestyled(channel));
    if (stays || channel.name.isEmpty()) return;
    if (const MediaItem* found = find(channel)) {
      _today.hasMoved |= found->id != id;
      id = found->id;
      _taken << id;
    } else if (!isRestyled(channel)) {
      ++_today.lost;
      if (_today.isNewList) id = TitleIds::idOfNone(channel.id);
    }
    _today.channels << MediaItem{.kind = MediaKind::live,
                                 .id = id,
                                 .name = channel.name,
                                 .categoryId = categoryToday(channel)};
  }

  QList<MediaItem> _kept;
  const QSet<QString> _chosen; ///< the ids of favourites and of what is in groups
  const Ids _last;
  QHash<QString, const MediaItem*> _byId;
  QHash<QString, QList<const MediaItem*>> _byName;
  QSet<QString> _taken;                            ///< ids of listed ones that are a kept one's
  QHash<QString, QHash<QString, int>> _categories; ///< how many say so, by the kept one's
  std::optional<int> _distance;                    ///< that most categories have moved
  ChannelsToday _today;
};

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
  // Where titles have new ids, the former ones are other titles', also those that come tomorrow.
  if (today->isNewList())
    for (const QString& id : std::as_const(today->unlisted))
      today->ids[id] = TitleIds::idOfNone(id);
  if (today->moved > 0) co_await forgetWhatWasTold(source, kind);
  learn(source, kind, today->ids);
  // Of few kept titles, one that has moved is all that tells of a new list.
  if (today->moved > 0 && source.describesTitles()) detach(askForChannels(source, 10min));
}

QCoro::Task<> KeptIds::followChannels(Source source, QList<MediaItem> listed, bool areAll) {
  Store& store = Store::get();
  if (!store.sources().byId(source.id)) co_return;
  const Ids last = store.titleIds().moved(source.id, MediaKind::live);
  const KeptOfSource all = store.kept(source, MediaKind::live);
  const auto seen =
      co_await inBackground([=] { return ChannelsSeen(all.titles(), last, listed, areAll); });
  if (!store.sources().byId(source.id)) co_return;
  if (!seen.contradicts) store.titleIds().noteNames(source.id, seen.unnoted);
  // Providers rename channels, too, which isn't worth asking each time.
  if (!areAll && seen.contradicts) co_return co_await askForChannels(source, 12h);
  if (!areAll || (!seen.contradicts && seen.found >= seen.kept.size())) co_return;

  const auto today = co_await inBackground(
      [=] { return ChannelSearch(seen.kept, all.chosenChannels(), last, listed).run(); });
  if (today.isNewList && today.hasMoved) {
    co_await CatalogRefresh::renewAgain(source.id); // this morning's films may have the former ids
    co_await forgetWhatWasTold(source, MediaKind::live);
  }
  if (!store.sources().byId(source.id)) co_return;
  learn(source, MediaKind::live, today.ids);
  if (today.isNewList) store.titleIds().noteNames(source.id, today.channels);
  const bool isQuiet = !today.hasMoved && 2 * today.lost < seen.found;
  if (isQuiet) store.titleIds().noteNames(source.id, seen.unnoted);
}

QString KeptIds::memoryKey(const Source& source, const QString& id) {
  return u"%1|%2|%3"_qs.arg(source.id, id, QString::number(newLists));
}

QCoro::Task<> KeptIds::followEpisodes(Source source, QString seriesId,
                                      const QList<Episode> listed) {
  if (source.type == SourceType::m3u || listed.isEmpty()) co_return;
  const TitleIds& ids = Store::get().titleIds();
  const QStringList keptIds = ids.keptIds(source.id, MediaKind::series, seriesId);
  const QList<MediaItem> episodes = co_await inBackground(
      [=, all = Store::get().kept(source, MediaKind::series)] { return all.episodesOf(keptIds); });
  if (!Store::get().sources().byId(source.id)) co_return;
  const auto underItsId = [&](const MediaItem& kept) {
    const QString last = ids.today(source.id, MediaKind::series, kept.id);
    return std::ranges::find(listed, EpisodeItem::split(last)->episode, &Episode::id);
  };
  // Where a provider tells no numbers, they are other episodes' tomorrow. In a new list they may
  // still be those of yesterday: what was kept with its name tells.
  const auto isCountedAsBefore = [&](const MediaItem& kept) {
    const auto same = EpisodeItem::find(listed, kept.name);
    return same != listed.end() && EpisodeNumber::of(*same) == EpisodeNumber::in(kept.name);
  };
  const bool isLikeBefore =
      std::ranges::all_of(episodes, [&](auto& kept) { return underItsId(kept) == listed.end(); }) &&
      std::ranges::any_of(episodes, isCountedAsBefore);
  Ids today;
  QHash<QString, QString> nameless;
  for (const MediaItem& kept : episodes) {
    const auto number = EpisodeNumber::in(kept.name);
    if (!number && today.contains(kept.id)) continue;
    auto found = underItsId(kept);
    if (found == listed.end()) found = EpisodeItem::find(listed, kept.name);
    if (found == listed.end() && number && isLikeBefore)
      found = std::ranges::find(listed, *number, &EpisodeNumber::of);
    const bool isListed = found != listed.end();
    if (isListed) today.insert(kept.id, seriesId + u'_' + found->id);
    // Providers correct their numbers.
    const bool isSoCounted =
        number && (!isListed || found->isNumberGuessed || EpisodeNumber::of(*found) == *number);
    if (isSoCounted || (!isListed && !kept.name.isEmpty()))
      nameless.remove(kept.id);
    else
      nameless.insert(kept.id, isListed ? EpisodeNumber::of(*found).label() : QString());
  }
  learn(source, MediaKind::series, today);
  if (!nameless.isEmpty()) co_await noteNumbers(source, keptIds, nameless);
}
