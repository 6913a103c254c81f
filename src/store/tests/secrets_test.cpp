#include "base/address.h"
#include "fixture.h"
#include "store/storage/storage_reports.h"
#include "support/secret_search.h"

namespace {

struct FakeKeyService : KeyService {
  QCoro::Task<Result<QByteArray>> read() override {
    ++questions;
    if (isSilent) co_await silence;
    if (key.isEmpty()) co_return Failure(Failure::NotFound);
    co_return std::as_const(key);
  }
  QCoro::Task<Result<>> write(QByteArray given) override {
    key = given;
    co_return {};
  }

  QByteArray key;
  bool isSilent = false;
  Pending<> silence;
  int questions = 0;
};

struct Secrets : testing::Test {
  /// One start of the program.
  struct Run {
    explicit Run(Secrets& test)
        : vault(test.folder, test.service), home(test.prefs, vault, events) {
      hurry(home.load());
    }
    CredentialVault vault;
    StoreEvents events;
    Household home;
  };

  Secrets() { Clock::freeze(); }

  const QString folder = Paths::data("vault");
  const QString sourcesFile = folder + "/tavlo_sources_v1.sealed";
  const std::shared_ptr<FakeKeyService> service = std::make_shared<FakeKeyService>();
  Preferences prefs;
};

TEST_F(Secrets, ASealedTextOpensOnlyUnchangedAndUnderItsName) {
  CredentialVault vault(folder);
  QString sealed = *vault.seal("name", "sécret");
  EXPECT_EQ(vault.unseal("name", sealed).valueOr({}), "sécret");
  EXPECT_NE(*vault.seal("name", "sécret"), sealed);
  EXPECT_FALSE(vault.unseal("other", sealed));
  sealed[30] = sealed[30] == u'A' ? u'B' : u'A';
  EXPECT_FALSE(vault.unseal("name", sealed));
}

TEST_F(Secrets, WithAKeyServiceNoKeyLiesInTheFolder) {
  Run(*this).home.sources.add(panel());
  EXPECT_FALSE(QFile::exists(folder + "/key"));
  EXPECT_THAT(Run(*this).home.sources.all(), ElementsAre(panel()));
}

TEST_F(Secrets, ASilentKeyServiceIsAskedOnceAndAPrivateFileTakesItsPlace) {
  service->isSilent = true;
  Run(*this).home.sources.add(panel());
  EXPECT_THAT(Run(*this).home.sources.all(), ElementsAre(panel()));
  EXPECT_EQ(service->questions, 1);
  EXPECT_FALSE(QFile::permissions(folder + "/key") & (QFile::ReadGroup | QFile::ReadOther));
  service->silence.resolve();
  settle();
}

TEST_F(Secrets, ARunWithoutTheKeyLosesNeitherOldNorNewOnes) {
  {
    Run first(*this);
    first.home.sources.add(panel("old"));
    first.home.settings.set("os_pass", "kept");
  }
  const QByteArray key = std::exchange(service->key, {});
  {
    Run blind(*this);
    EXPECT_THAT(blind.home.sources.all(), IsEmpty());
    EXPECT_TRUE(StorageReports::get().has(StorageReports::Trouble::KeyringLocked));
    blind.home.sources.add(panel("new"));
    blind.home.settings.set("ui_clock", true);
    EXPECT_TRUE(CredentialVault::isSealed(prefs.text("tavlo_sources_v1").value()));
  }
  service->key = key;
  Run last(*this);
  EXPECT_THAT(idsOf(last.home.sources.all()), ElementsAre("old", "new"));
  EXPECT_EQ(last.home.settings.get(setting::osPass), "kept");
  EXPECT_FALSE(prefs.contains("tavlo_sources_v1"));
}

TEST_F(Secrets, ACopyStandsInForWhatIsDamagedAndNoKeyIsOverwritten) {
  ASSERT_TRUE(CredentialVault(folder).write("name", "secret"));
  const auto keysAside = [this] { return QDir(folder).entryList({"key*.damaged-*"}).size(); };
  const std::tuple<QString, QByteArray, int> cases[] = {
      {"/name.sealed", "", 0}, {"/key", "short", 1}, {"/key", QByteArray(32, 'x'), 2}};
  for (const auto& [file, damage, aside] : cases) {
    const QByteArray whole = *Files::read(folder + file);
    ASSERT_TRUE(Files::writeAtomic(folder + file, damage));
    EXPECT_EQ(CredentialVault(folder).read("name").valueOr({}), "secret") << file;
    EXPECT_EQ(*Files::read(folder + file), whole);
    EXPECT_EQ(keysAside(), aside);
  }

  for (const char* file : {"/key", "/key.bak"}) ASSERT_TRUE(Files::writeAtomic(folder + file, "?"));
  CredentialVault vault(folder);
  EXPECT_FALSE(vault.read("name"));
  EXPECT_TRUE(vault.write("new", "secret"));
  EXPECT_EQ(keysAside(), 4);
  EXPECT_FALSE(StorageReports::get().has(StorageReports::Trouble::KeyringLocked));
}

TEST_F(Secrets, WhatTheVaultRejectsWinsAtTheNextStart) {
  {
    Run run(*this);
    run.home.sources.add(panel("removed"));
    const Lock lock(sourcesFile);
    run.home.sources.add(panel("kept"));
    run.home.sources.remove("removed");
  }
  EXPECT_THAT(idsOf(Run(*this).home.sources.all()), ElementsAre("kept"));
  EXPECT_THAT(idsOf(Run(*this).home.sources.all()), ElementsAre("kept"));
}

TEST_F(Secrets, PlainTextsOfOlderVersionsMoveIntoTheVault) {
  for (const auto& [key, text] :
       {std::pair("tavlo_xtream_source_v1", R"({"url":"http://a/","user":"u","pass":"p1"})"),
        {"tavlo_sources_v1", R"([{"id":"legacy","url":"http://a","pass":"p1"}])"}}) {
    QFile::remove(sourcesFile);
    prefs.setText(key, text);
    Run{*this};
    EXPECT_FALSE(prefs.contains(key));
    const Source source = Run(*this).home.sources.all().value(0);
    EXPECT_EQ(source.id + source.url + source.pass, "legacyhttp://ap1");
  }
}

TEST_F(Secrets, AnUnreadableSourceListIsKeptAside) {
  ASSERT_TRUE(Run(*this).vault.write("tavlo_sources_v1", "[{broken"));
  Run run(*this);
  run.home.sources.add(panel());
  EXPECT_EQ(run.vault.read("tavlo_unreadable_tavlo_sources_v1").valueOr({}), "[{broken");
}

TEST_F(Secrets, CredentialSettingsStayOutOfTheDocumentAndCanBeDeleted) {
  Run(*this).home.settings.set("os_pass", "hunter2");
  EXPECT_FALSE(prefs.text("tavlo_settings_v1")->contains("hunter2"));
  {
    Run run(*this);
    EXPECT_EQ(run.home.settings.get(setting::osPass), "hunter2");
    run.home.settings.remove("os_pass");
  }
  EXPECT_EQ(Run(*this).home.settings.get(setting::osPass), "");
}

TEST_F(Secrets, LoginsThatOnlyAPlaylistsEntriesHoldAreSealed) {
  const Source playlist{.id = "p", .type = SourceType::m3u, .url = "http://h/tv.m3u"};
  Run(*this).home.sources.add(playlist);
  const CredentialMarks marks(*Run(*this).home.sources.current());
  Run(*this).home.sources.add(playlist); // a corrected form keeps the key
  const CredentialMarks later(*Run(*this).home.sources.current());

  for (const QString address :
       {"http://h/live/bob/hunter2/1.ts", "http://h/bob/hunter2/1", "rtmp://h/hunter2/tv",
        "http://bob:hunter2@h/logo.png", "http://h/logo.png?username=bob&password=hunter2",
        "?utc={utc}&token=hunter2"}) {
    const Json stored = marks.hideIn({{"url", address}});
    EXPECT_FALSE(json::dump(stored).contains("hunter2")) << address;
    EXPECT_EQ(later.hideIn({{"url", address}}), stored);
    EXPECT_EQ(later.hideIn(stored), stored);
    EXPECT_EQ(json::text(later.fillIn(stored)["url"]), address);
    EXPECT_EQ(CredentialMarks(playlist).fillIn(stored), stored);
  }
  for (const QString plain : {"http://h/logos/one.png", "AC/DC = Live"})
    EXPECT_EQ(marks.hide(plain), plain);
}

TEST(CredentialMarks, HideTheLoginAndBringItBack) {
  const auto playlist = [](const char* url) { return Source{.type = SourceType::m3u, .url = url}; };
  const struct {
    Source source;
    QString address;
    QString stored;
  } cases[] = {
      {panel(), "http://h/live/anna/s3cr%26t%20pass/7.ts",
       "http://h/live/{tavlo:user}/{tavlo:pass-1}/7.ts"},
      {panel(), "http://h/x?u=anna&p=s3cr%26t+pass&t=savannah",
       "http://h/x?u={tavlo:user}&p={tavlo:pass-3}&t=savannah"},
      {{.user = "pass", .pass = "1"},
       "http://h/pass/1/11.ts",
       "http://h/{tavlo:user}/{tavlo:pass}/11.ts"},
      {{.mac = "00:1A:79:AB:CD:EF"},
       "http://h/play?mac=00%3A1A%3A79%3AAB%3ACD%3AEF",
       "http://h/play?mac={tavlo:mac-1}"},
      {playlist("http://h/get.php?username=bob&password=p%40ss&type=m3u"), "http://h/bob/p@ss/7",
       "http://h/{tavlo:login1}/{tavlo:login2}/7"},
      {playlist("http://bob:pw9@h/list.m3u"), "http://p/?u=http%3A%2F%2Fh%2Fbob%2Fpw9",
       "http://p/?u=http%3A%2F%2Fh%2F{tavlo:login1}%2F{tavlo:login2}"},
      {playlist("http://h/playlist/bob/pw9/m3u_plus"), "http://h/bob/pw9/7",
       "http://h/{tavlo:login1}/{tavlo:login2}/7"},
      {playlist("http://h/a81f0c77d2e94b/tv.m3u"), "http://h/7?t=a81f0c77d2e94b",
       "http://h/7?t={tavlo:login1}"},
      {playlist("http://h/lists/tv.m3u"), "http://h/lists/tv/7", "http://h/lists/tv/7"},
  };
  for (const auto& [source, address, stored] : cases) {
    const CredentialMarks marks(source);
    EXPECT_EQ(marks.hide(address), stored);
    EXPECT_EQ(marks.hide(stored), stored);
    EXPECT_EQ(marks.fill(stored), address);
    EXPECT_EQ(marks.fill(address), address);
  }
}

TEST(CredentialMarks, FollowAChangedPassword) {
  Source source = panel();
  const QString stored = CredentialMarks(source).hide("/" + Address::encoded(source.pass) + "/7");
  source.pass = "new/one";
  EXPECT_EQ(CredentialMarks(source).fill(stored), "/new%2Fone/7");
}

TEST(SecretSearch, FindsEveryForm) {
  const QByteArray secret = "s3cr&t pass";
  for (const QByteArray& form :
       {secret, secret.toPercentEncoding(), secret.toHex(), (secret + "z").toBase64(),
        QByteArray("a" + secret).toBase64(), QByteArray("ab" + secret + "z").toBase64()}) {
    ASSERT_TRUE(Files::writeAtomic(Paths::data("deep/.file"), form));
    EXPECT_EQ(findSecrets({secret}).size(), 1) << form.constData();
  }
}

} // namespace
