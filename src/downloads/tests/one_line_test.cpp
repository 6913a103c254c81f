// A season, two films and two recordings from an account with one line, beside what the provider
// has sent: for each way to refuse, on each kind of source, from a fresh start.

#include "catalog/catalog.h"
#include "downloads/rec_scheduler.h"
#include "downloads/tests/fixture.h"
#include "downloads/transfer/fetch_end.h"
#include "peers/services/streams.h"

namespace {

// One case of the test: the kind of account, how it refuses when its line is in use, and whether
// the line is in use at the start.
struct Provider {
  Account account;
  Refusal refusal;
  /// At first somebody else watches.
  bool isTaken = false;
};

struct OneLine : QueueTest, testing::WithParamInterface<Provider> {
  Peers::Source typed() const {
    const Account account = GetParam().account;
    return account == Account::Portal     ? peers.portal()
           : account == Account::Playlist ? peers.playlist()
                                          : peers.panel(account);
  }
  void queueSeason(const Source& source) {
    const Catalog catalog(source);
    const MediaItem series = wait(catalog.catalogGroups(MediaKind::series))->first().item;
    auto episodes = *wait(catalog.seriesEpisodes(series.id));
    // Season 0 is left out, so the three wishes come from the numbered seasons.
    episodes.removeIf([](const Episode& episode) { return episode.season == 0; });
    QList<DownloadWish> wishes;
    for (const Episode& episode : episodes.first(3))
      wishes << DownloadWish{.item = {.kind = MediaKind::series,
                                      .id = series.id + u'_' + episode.id,
                                      .name = series.name + " — " + episode.title},
                             .sourceId = source.id,
                             .url = source.addressesLast() ? wait(catalog.episodePlayUrl(episode))
                                                           : QString()};
    // Where addresses do not last, the wishes carry none, and the queue has to get one from the
    // source itself when their turn comes.
    ASSERT_EQ(queue.startMany(wishes), 3);
  }
  /// As long as it takes to get so much of it, and for as long again.
  void record(const Source& source, const MediaItem& channel) {
    // Marks where this recording's broadcasts begin, as those of an earlier one are kept in the
    // same list.
    const qsizetype before = peers.broadcasts().size();
    RecScheduler::instance().recordNow(source.id, channel, 0);
    // Relies on a new recording being put at the front of the queue.
    const QString id = queue.items().first()->id;
    ASSERT_TRUE(holds(id, 300'000));
    // The cut forces a second connection. Both must be long enough to show in the file, so the
    // recording is checked across the seam between them.
    peers.cutLiveStreams();
    ASSERT_TRUE(waitUntil([&] { return peers.broadcasts().size() > before + 1; }));
    ASSERT_TRUE(waitUntil([&] { return peers.broadcasts().last().size() > 300'000; }));
    EXPECT_TRUE(queue.stopKeep(queue.items().first()->key()));
    // What was sent is compared only after the server has seen the stream close; until then it
    // could still add to the last broadcast.
    ASSERT_TRUE(waitUntil([&] { return peers.openStreams(GetParam().account) == 0; }));
    settle();
    // The recording may hold the refusal clip that came before the channel; it is taken out, as it
    // belongs to no broadcast.
    EXPECT_TRUE(holdsWhole(withoutClip(contentOf(id)), peers.broadcasts().mid(before)));
  }
};

TEST_P(OneLine, EveryFileIsWhatTheProviderHasSent) {
  const auto& [account, refusal, isTaken] = GetParam();
  queue.init();
  peers.setConnectionLimit(account, 1);
  peers.setLineHabits(account, {.countsConnections = true, .refusal = refusal});
  peers.keepBroadcasts();
  const Source source = add(typed());
  const Catalog catalog(source);
  const auto channels =
      *wait(catalog.streams(MediaKind::live, Audience::unrestricted(), QString()));
  // The line is taken before anything is queued, so that the very first request already meets the
  // refusal.
  if (isTaken) peers.occupyLine(account);
  const FastClock clock(500ms);
  queueSeason(source);
  const auto films = *wait(catalog.catalogGroups(MediaKind::vod));
  for (const VariantGroup& film : films.first(2))
    queue.start({.item = film.item, .sourceId = source.id});
  if (isTaken) {
    // Three minutes by the clock that runs fast here. As long as somebody else watches, each title
    // must wait and none may fail.
    const Millis began = Clock::steady();
    ASSERT_TRUE(waitUntil([&] { return Clock::steady() - began > 3min; }, 90s));
    for (const Download* record : queue.items())
      EXPECT_TRUE(record->isUnderWay()) << record->title << record->error;
    peers.freeLines(account);
  }
  // The recordings do not wait for the titles to be done, so both want the same single line.
  record(source, channels.at(0));
  record(source, channels.at(1));

  for (const Download* record : queue.items()) {
    ASSERT_TRUE(waitUntil([&] { return record->status == DlStatus::done; }, 90s))
        << record->title << record->error;
    // Recordings were compared in record already.
    if (record->isRecording()) continue;
    const QString name = record->kind == MediaKind::vod ? "/film." : "/episode.";
    // The served titles end with some bytes that the clips on the disk lack, so these are cut off
    // first.
    const QByteArray content = contentOf(record->id).chopped(Peers::titleMark);
    // Either container will do, as the queue may have fetched the title as mkv or as mp4.
    const bool isWhole = std::ranges::any_of(QStringList{"mkv", "mp4"}, [&](const QString& kind) {
      return content == Files::read(clipsFolder + name + kind).valueOr({});
    });
    EXPECT_TRUE(isWhole) << record->title << content.size();
  }
}

QString nameOf(const Provider& provider) {
  // Indexed by the value of Refusal, so the order here must follow the enum, and a new refusal
  // needs a name here too.
  const char* refusals[] = {"403",       "404",      "Nothing",  "Clip",
                            "WholeClip", "SlowClip", "LongClip", "Words"};
  const char* source = provider.account == Account::Portal     ? "Portal"
                       : provider.account == Account::Playlist ? "Playlist"
                                                               : "Panel";
  // Portal with Words gives "PortalWords", and a line in use adds "Taken". GoogleTest wants these
  // names unique and made of letters, digits and underscores only.
  return source + QString(refusals[int(provider.refusal)]) + (provider.isTaken ? "Taken" : "");
}
const auto named = [](const auto& info) { return nameOf(info.param).toStdString(); };

// A few combinations for the plain run: each kind of source at least once, with the line free or
// in use.
INSTANTIATE_TEST_SUITE_P(Refusing, OneLine,
                         testing::Values(Provider{Account::OneConnection, Refusal::SlowClip},
                                         Provider{Account::OneConnection, Refusal::NotFound, true},
                                         Provider{Account::Playlist, Refusal::WholeClip, true},
                                         Provider{Account::Portal, Refusal::Words}),
                         named);

/// Unless a panel tells, these pass for a title that is gone, and for a short one.
bool looksLikeAnAnswer(Refusal refusal) {
  // With these the queue cannot tell a line in use from an answer about the title itself, so
  // everyProvider leaves out some cases in which they would have to be waited out.
  return refusal == Refusal::Forbidden || refusal == Refusal::NotFound ||
         refusal == Refusal::LongClip;
}

/// All of them take some minutes.
std::vector<Provider> everyProvider() {
  // Three accounts, the eight refusals that nameOf knows, and a line free or in use make 48 cases.
  // The three refusals above are left out for a line in use on the two accounts that are no panel,
  // which leaves 42.
  std::vector<Provider> all;
  for (const Account account : {Account::OneConnection, Account::Portal, Account::Playlist})
    for (int refusal = 0; refusal <= int(Refusal::Words); ++refusal)
      for (const bool isTaken : {false, true})
        if (!isTaken || account == Account::OneConnection || !looksLikeAnAnswer(Refusal(refusal)))
          all.push_back({account, Refusal(refusal), isTaken});
  return all;
}
// The prefix keeps these out of a plain run; GoogleTest runs them when disabled tests are asked
// for.
INSTANTIATE_TEST_SUITE_P(DISABLED_Every, OneLine, testing::ValuesIn(everyProvider()), named);

TEST_F(QueueTest, AServerThatClosesEveryFewSecondsAndStillCountsTheStreamCostsSecondsAndNoByte) {
  constexpr auto account = Account::OneConnection;
  queue.init();
  peers.setLineHabits(account, {.freedAfter = 3s, .countsConnections = true, .countLag = 3s});
  // At this speed a connection brings about 500,000 bytes before it is closed. The closed one
  // still counts for some seconds, so a new request that comes too early is refused because of the
  // queue's own stream.
  peers.setFault("/series/", {.closesAfter = 5s, .bytesPerSecond = 100'000});
  peers.setFault("/live/", {.closesAfter = 5s});
  peers.keepBroadcasts();
  const Source source = add(peers.panel(account));
  QList<DownloadWish> season;
  for (int number = 0; number < 3; ++number)
    season << DownloadWish{.item = {.id = QString::number(number)},
                           .sourceId = source.id,
                           .url = peers.episodeUrl(number, "mkv", account)};
  // Looked at on every change, since a wrong message could be gone again by the time a title is
  // done.
  bool isBlamed = false;
  QObject listener;
  QObject::connect(&queue, &Downloads::changed, &listener, [&] {
    for (const Download* part : queue.items())
      isBlamed |= part->error == FetchEnd{FetchEnd::Taken}.text();
  });
  const FastClock clock(500ms);
  queue.startMany(season);
  const QByteArray episode = Files::read(clipsFolder + u"/episode.mkv"_qs).valueOr({});
  for (const DownloadWish& wish : season) {
    ASSERT_TRUE(becomes(wish.item.id, DlStatus::done));
    EXPECT_TRUE(contentOf(wish.item.id).chopped(Peers::titleMark) == episode);
  }
  EXPECT_FALSE(isBlamed) << "there is no other screen";

  const MediaItem hd{.kind = MediaKind::live, .id = QString::number(Streams::hdChannels[0])};
  RecScheduler::instance().recordNow(source.id, hd, 0);
  const QString id = queue.items().first()->id;
  ASSERT_TRUE(holds(id, 3'000'000));
  EXPECT_TRUE(queue.stopKeep(queue.items().first()->key()));
  ASSERT_TRUE(waitUntil([&] { return peers.openStreams(account) == 0; }));
  settle();
  // There is only one recording in this test, so all the broadcasts belong to it.
  EXPECT_TRUE(holdsWhole(contentOf(id), peers.broadcasts()));
}

} // namespace
