#include "base/address.h"
#include "fixture.h"
#include "store/store.h"
#include "support/secret_search.h"

#include <QCoreApplication>
#include <QProcess>
#include <QRandomGenerator>
#include <QThread>

namespace {

TEST(Store, NoLoginLiesInTheDataFolderAndEveryAddressComesBack) {
  const QString login = "annabelle/" + Address::encoded("s3cr&t pass");
  const QString ownGuide = "http://epg.test/xmltv.php?username=zed&password=gu1de-secret";
  Source xtream = panel();
  xtream.user = "annabelle";
  const Source playlist{.id = "m3u",
                        .type = SourceType::m3u,
                        .url = "http://h/get.php?username=annabelle&password=s3cr%26t%20pass"};
  MediaItem logo = channel("7");
  logo.cover = "http://h/logo/" + login + "/7.png";
  const WatchEntry watched{.id = "1", .url = "http://h/movie/" + login + "/1.mkv"};
  {
    Store store(Paths::data());
    wait(store.init());
    store.settings().set("os_pass", "sub-secret");
    for (const Source& source : {xtream, playlist}) {
      store.sources().add(source);
      store.history().saveProgress(watched);
      store.history().saveUpNext({.id = "5_2", .url = watched.url}, source.id, false);
      store.favorites().toggle(logo);
      store.channels().noteRecent(logo);
      store.channels().toggleInGroup(store.channels().createGroup("g").id, logo);
      wait(Store::get().cache().write("livech_" + source.id, storedItems({logo}),
                                      CredentialMarks(source)));
    }
    ASSERT_TRUE(store.guideAddresses().set("s1", ownGuide));
    ASSERT_TRUE(store.guideAddresses().set("m3u", playlist.url + "&epg"));
    ASSERT_TRUE(wait(store.lists().toggle(MediaList::sharedId, logo)));
    ASSERT_TRUE(wait(store.flush()));
  }
  EXPECT_THAT(findSecrets({"annabelle", "s3cr&t pass", "gu1de-secret", "sub-secret"}), IsEmpty());

  Store store(Paths::data());
  wait(store.init());
  for (const QString& id : {xtream.id, playlist.id}) {
    ASSERT_TRUE(store.sources().select(id));
    EXPECT_EQ(store.history().resumeFor("1")->url, watched.url);
    EXPECT_EQ(store.history().upNextOffers().value(0).url, watched.url);
    EXPECT_THAT(store.favorites().items(), ElementsAre(logo));
    EXPECT_THAT(store.channels().recent(), ElementsAre(logo));
    EXPECT_THAT(store.channels().groups().value(0).channels, ElementsAre(logo));
  }
  EXPECT_THAT(store.lists().all().first().items, ElementsAre(logo));
  EXPECT_EQ(store.guideAddresses().of("s1"), ownGuide);
  EXPECT_EQ(store.guideAddresses().of("m3u"), playlist.url + "&epg");
}

TEST(Store, FlushSavesWhatWasStillWaiting) {
  Clock::freeze();
  Store store(Paths::data());
  wait(store.init());
  store.settings().set("last_section", "live");
  detach(store.lists().create("a", {}));
  detach(store.lists().create("b", {}));
  ASSERT_TRUE(wait(store.flush()));

  Store next(Paths::data());
  wait(next.init());
  EXPECT_EQ(next.settings().get(setting::lastSection), "live");
  EXPECT_EQ(next.lists().all().size(), 3);
  EXPECT_EQ(next.device().id, store.device().id);
}

/// Not a test: the process that the next one kills. Prints each number once it is acknowledged.
TEST(Store, DISABLED_Writer) {
  Store store(qEnvironmentVariable("WRITER_FOLDER"));
  wait(store.init());
  for (int count = store.settings().get(setting::Key<int>{"count", 0}) + 1;; ++count) {
    Source source = panel();
    source.pass = QString::number(count);
    store.sources().add(source);
    store.settings().set("count", count);
    store.preferences().setText("ballast", QString(20'000, u'x') + source.pass);
    if (wait(store.flush())) std::cerr << u"%1\n"_qs.arg(count);
  }
}

TEST(Store, KeepsEveryAcknowledgedValueThroughAHundredKills) {
  const QString folder = Paths::data("killed");
  auto environment = QProcessEnvironment::systemEnvironment();
  environment.insert("WRITER_FOLDER", folder);
  environment.insert("TMPDIR", Paths::data()); // a killed process tidies nothing up
  environment.insert("XDG_RUNTIME_DIR", Paths::data());
  for (int round = 0; round < 100; ++round) {
    QProcess writer;
    writer.setProcessEnvironment(environment);
    writer.setReadChannel(QProcess::StandardError);
    writer.start(QCoreApplication::applicationFilePath(),
                 {"--gtest_also_run_disabled_tests", "--gtest_filter=Store.DISABLED_Writer"});
    ASSERT_TRUE(writer.waitForReadyRead(60'000));
    QThread::usleep(QRandomGenerator::global()->bounded(20'000));
    writer.kill();
    ASSERT_TRUE(writer.waitForFinished());
    const QByteArray told = writer.readAllStandardError();
    const int acknowledged = told.trimmed().split('\n').last().toInt();
    ASSERT_GT(acknowledged, round) << told.constData();

    Store store(folder);
    wait(store.init());
    ASSERT_GE(store.settings().get(setting::Key<int>{"count", 0}), acknowledged);
    ASSERT_GE(store.sources().all().value(0).pass.toInt(), acknowledged);
    ASSERT_THAT(QDir(folder).entryList({"*.corrupt-*"}), IsEmpty());
  }
}

} // namespace
