/*
 * Fills a store with the traces of about eight days of use. `liveALittle` says what happened, by
 * places in the peers' catalogue, and `Past` turns those places into media items and history
 * entries with addresses on the panel. The history is dated back by hours; favourites, recent
 * channels, settings and a list are added as they are. A final flush puts everything on the disk,
 * and a failure there or with the list throws.
 */
#include "journeys/harness/lived_in.h"

#include "media/episode_item.h"
#include "peers/peers.h"
#include "peers/services/sports_data.h"
#include "store/store.h"
#include "support/waits.h"

namespace {

using Title = DemoHousehold::Title;

/// The first version of each of the first works that are for everybody.
QList<Title> firstWorks(const QList<Title>& titles) {
  // Only neighbours are compared, so the versions of a work have to stand next to each other: A,
  // A, B gives A, B, but A, B, A would give A twice. The search ends after 80 titles, and what
  // remains must still cover the highest places used below, 18 for films and 5 for series.
  QList<Title> works;
  for (const Title& title : titles.mid(0, 80))
    if (!title.odd && title.genre != "Adult" &&
        (works.isEmpty() || works.last().work != title.work))
      works << title;
  return works;
}

// Places of films and series count from 0 in the filtered lists of works, not in the household's
// full lists. It keeps references, so the store and the peers must outlive it.
class Past {
public:
  Past(Store& store, const Peers& peers) : _store(store), _peers(peers) {}

  MediaItem film(int place) const { return itemOf(MediaKind::vod, _films.at(place)); }
  MediaItem series(int place) const { return itemOf(MediaKind::series, _series.at(place)); }
  // Here `place` counts the household's channels unfiltered. One without a logo gets an empty
  // cover instead of the bare address of the peers, which would be no picture.
  MediaItem channel(int place) const {
    const auto& channel = _peers.household().channels.at(place);
    return {.kind = MediaKind::live,
            .id = QString::number(channel.id),
            .name = channel.name,
            .cover = channel.logo.isEmpty() ? QString() : _peers.address() + channel.logo,
            .categoryId = QString::number(channel.categoryId),
            .hasArchive = channel.archiveDays > 0,
            .archiveDays = channel.archiveDays};
  }

  void watchFilm(int place, double share, int hoursAgo) {
    const MediaItem item = film(place);
    const WatchEntry entry = entryOf(item, "movie", item.id, share, hoursAgo);
    _store.history().saveProgress(entry, {}, entry.positionSeconds);
  }
  /// With a `share` of 0 the episode is on offer.
  void watchEpisode(int place, int index, double share, int hoursAgo) {
    // `index` is the row in the series' list, from 0, and not the episode number, which comes from
    // the row.
    const auto row = DemoHousehold::episodes(_series.at(place)).at(index);
    const Episode episode{.id = QString::number(row.id),
                          .title = row.title,
                          .season = row.season,
                          .episodeNum = row.number,
                          .containerExtension = _series.at(place).extension};
    const MediaItem item = EpisodeItem::itemFor(episode, series(place));
    const WatchEntry entry = entryOf(item, "series", episode.id, share, hoursAgo);
    // An episode on offer has no position to save. It is filed under the current source's id
    // instead, which is why the panel must be current by then.
    if (share > 0)
      _store.history().saveProgress(entry, {}, entry.positionSeconds);
    else
      _store.history().saveUpNext(entry, _store.sources().currentId(), false);
  }

private:
  MediaItem itemOf(MediaKind kind, const Title& title) const {
    return {.kind = kind,
            .id = QString::number(title.id),
            .name = title.work,
            .cover = _peers.address() + title.poster(),
            .ext = title.extension,
            .categoryId = QString::number(title.categoryId)};
  }

  // `streamId` comes apart from the item because the address of an episode needs the episode's own
  // id. The address reads url/folder/user/password/streamId.ext. A share of 1 puts the position at
  // the full length, and 22 hours ago is 79200 seconds before the program's clock, not the
  // system's.
  WatchEntry entryOf(const MediaItem& item, const QString& folder, const QString& streamId,
                     double share, int hoursAgo) const {
    const Peers::Source panel = _peers.panel();
    const int length = item.kind == MediaKind::vod ? Peers::filmSeconds : Peers::episodeSeconds;
    return {.id = item.id,
            .kind = item.kind,
            .title = item.name,
            .cover = item.cover,
            .url = QStringList{panel.url, folder, panel.user, panel.password, streamId}.join(u'/') +
                   u'.' + item.ext,
            .positionSeconds = qRound(length * share),
            .durationSeconds = length,
            .updatedAt = Clock::now().addSecs(-3600 * hoursAgo).toMSecsSinceEpoch()};
  }

  Store& _store;
  const Peers& _peers;
  // Both lists are built from `_peers` and must stay declared below it, since members are
  // initialised in the order of their declaration.
  const QList<Title> _films = firstWorks(_peers.household().films);
  const QList<Title> _series = firstWorks(_peers.household().series);
};

} // namespace

void liveALittle(Store& store, const Peers& peers) {
  Past past(store, peers);
  // From the oldest to the newest, 200 to 22 hours ago, so the order of writing agrees with the
  // dates. Series 2 has one episode seen to its end and the next on offer; series 1 has two
  // finished and a third at 40 percent.
  past.watchFilm(11, 1, 200);
  past.watchFilm(7, 0.15, 120);
  past.watchEpisode(3, 1, 0.6, 96);
  past.watchFilm(4, 0.7, 72);
  past.watchEpisode(2, 3, 1, 50);
  past.watchEpisode(2, 4, 0, 49);
  past.watchEpisode(1, 0, 1, 47);
  past.watchEpisode(1, 1, 1, 46);
  past.watchEpisode(1, 2, 0.4, 26);
  past.watchFilm(3, 0.35, 22);

  for (const MediaItem& item : {past.channel(9), past.channel(4), past.channel(1), past.film(12),
                                past.series(4), past.film(9), past.series(1), past.film(5)})
    store.favorites().toggle(item);
  // Channel 1 is noted last and is therefore the most recent.
  for (const int place : {6, 2, 1}) store.channels().noteRecent(past.channel(place));

  // The followed teams are a single setting that holds this array as text, hence the dump below.
  Json teams = Json::array();
  for (const int id : {1, 21, 41})
    teams.push_back({{"id", QString::number(id)},
                     {"n", SportsData::teamName(id)},
                     {"s", SportsData::sportOf(id)},
                     {"b", peers.pictureUrl("crest", SportsData::teamName(id))}});
  store.settings().set(setting::sportsDbKey, SportsData::premiumKey);
  store.settings().set(setting::sportsFollowed, json::dump(teams));

  const auto list = wait(store.lists().create("Sunday evenings", "🍿"));
  const QList<MediaItem> items{past.film(13), past.film(6),  past.series(5),
                               past.film(15), past.film(10), past.film(18)};
  // The order matters: `||` stops at a list that wasn't created, before its id is read, and the
  // flush comes after the items are in.
  if (!list || !wait(store.lists().addAll(list->id, items)) || !wait(store.flush()))
    throw std::runtime_error("the household's past wasn't saved");
}
