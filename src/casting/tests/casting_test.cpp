/*
 * Tests casting from the media's JSON and the DNS reader up to whole casts against a CastReceiver
 * on this machine. The casts share the one Chromecast of the process, so the fixture stops
 * whatever a test leaves running before the next begins.
 */
#include "casting/chromecast.h"
#include "peers/cast/cast_receiver.h"
#include "store/store.h"
#include "support/testing.h"

namespace {

struct Casting : testing::Test {
  Casting() { wait(Store::get().init()); }
  ~Casting() override {
    cast.stop();
    // As long as the deadline in `hangUp`, so that a channel whose socket doesn't report its end
    // is deleted here too.
    Clock::advance(2s);
    settle();
  }

  bool playOn(const CastReceiver& on, std::function<void()> leaveLine = {}) {
    return wait(cast.play({"TV", QHostAddress::LocalHost, on.port()},
                          {"http://tv.example/7.mkv", "Ahead"}, account, leaveLine));
  }
  bool holdsLine() const { return !ProviderLines::get().holders(account).isEmpty(); }

  const LineAccount account{"ours"};
  CastReceiver receiver;
  Chromecast& cast = Chromecast::get();
};

} // namespace

TEST(CastMedia, TellsTheTypeByTheEnding) {
  // Address, address sent, content type, stream type. The third case has a misleading ending in
  // its query, which must be sent on but not judged by.
  const std::tuple<const char*, const char*, const char*, const char*> cases[]{
      {"http://a/live/u/p/1.ts", "http://a/live/u/p/1.m3u8", "application/x-mpegurl", "LIVE"},
      {"http://a/1.ts", "http://a/1.ts", "video/mp2t", "LIVE"},
      {"http://a/1.MKV?x=.ts", "http://a/1.MKV?x=.ts", "video/x-matroska", "BUFFERED"},
      {"http://a/1", "http://a/1", "video/mp4", "BUFFERED"}};
  for (const auto& [address, sent, content, stream] : cases) {
    const Json media = CastMedia{address}.toJson();
    EXPECT_EQ(media["contentId"], sent);
    EXPECT_EQ(media["contentType"], content);
    EXPECT_EQ(media["streamType"], stream);
    EXPECT_FALSE(media["metadata"].contains("images"));
  }
}

TEST(CastDiscovery, SurvivesCutAndCircularAnswers) {
  // Promises 65,535 answers, so reading has to stop at the packet's end and not at the count. The
  // rests are nothing at all, a name that points to itself, a label of 63 bytes with one there,
  // and a text record longer than the packet.
  const QByteArray head = QByteArray::fromHex("0000 8400 0000 ffff 0000 0000");
  for (const char* rest :
       {"", "c00c 0021 0001 00000000 0002 c00c", "3f61", "00 0010 0001 0000 ffff"})
    EXPECT_TRUE(CastDiscovery::readAnswer(head + QByteArray::fromHex(rest), {}).isEmpty());
}

TEST_F(Casting, LoadsOnceTheAppRunsAndStopsIt) {
  ASSERT_TRUE(playOn(receiver));
  // `play` returns when the LOAD is handed to the channel, not when it arrives, hence the wait.
  ASSERT_TRUE(waitUntil([&] { return receiver.loads.size() == 1 && receiver.pongs == 1; }));
  EXPECT_EQ(receiver.loads[0]["media"]["metadata"]["title"], "Ahead");
  EXPECT_TRUE(holdsLine());

  cast.stop();
  EXPECT_TRUE(waitUntil([&] { return !receiver.runsApp(); }));
  EXPECT_FALSE(holdsLine());
  EXPECT_EQ(receiver.complaints.join(", "), "");
}

TEST_F(Casting, OutlivesTheEndOfTheCastBefore) {
  CastReceiver other;
  ASSERT_TRUE(playOn(receiver));
  ASSERT_TRUE(playOn(other));
  ASSERT_TRUE(waitUntil([&] { return !receiver.runsApp() && !other.loads.empty(); }));
  // The first cast's channel was let go by the second `play`; losing its receiver now must not
  // touch the new cast.
  receiver.switchOff();
  settle();
  EXPECT_TRUE(cast.isCasting());
}

TEST_F(Casting, EndsWithTheReceiver) {
  // The app quits, the connection drops, or nothing is heard for 25 seconds, which is past the
  // fourth silent beat at 20.
  const std::function<void()> endings[]{[&] { receiver.quitApp(); }, [&] { receiver.switchOff(); },
                                        [] { Clock::advance(25s); }};
  for (const auto& ending : endings) {
    ASSERT_TRUE(playOn(receiver));
    ending();
    EXPECT_TRUE(waitUntil([&] { return !cast.isCasting(); }, 10s));
    EXPECT_FALSE(holdsLine());
  }
  receiver.refusesLaunch = true;
  EXPECT_FALSE(playOn(receiver));
  EXPECT_FALSE(cast.isCasting());
}

TEST_F(Casting, GetsTheOnlyLineFromTheViewer) {
  // With a single line, held by the viewer, the cast can only start if `leaveLine` is called and
  // gives it up.
  ProviderLines::get().noteLimit(account, 1);
  LineLease viewer = ProviderLines::get().request({account, LineUse::Viewer}, {});
  ASSERT_TRUE(wait(asTask(viewer.granted())));
  EXPECT_TRUE(playOn(receiver, [&] { viewer.reset(); }));
}
