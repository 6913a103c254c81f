#include "base/app_log.h"
#include "peers/room_guest.h"
#include "rooms/party_room.h"
#include "rooms/party_session.h"
#include "rooms/room_seal.h"
#include "support/testing.h"

namespace {

using enum RoomSeal::Verdict;

const Source panel{.id = "a", .url = "http://tv.example:8080", .user = "anna", .pass = "p@ssword"};
const Source portal{.id = "b",
                    .type = SourceType::stalker,
                    .url = "http://portal.example/c",
                    .mac = "00:1A:79:00:00:01"};
const QList<Source> sources{panel, portal};

RoomAccess accessTo(const Peers& peers, const QString& account = {}) {
  return {{.backend = peers.backendAddress(), .token = Peers::backendToken()},
          [account] { return account; }};
}

} // namespace

TEST(StreamLinks, TravelWithoutALoginAndGetTheReceiversOwn) {
  const std::tuple<QString, QString, Source> cases[]{
      {"http://tv.example:8080/movie/anna/p@ssword/7.mkv",
       "http://tv.example:8080/movie/{tavlo:user}/{tavlo:pass}/7.mkv", panel},
      {"http://tv.example:8080/get?u=anna&p=p%40ssword&anna#anna",
       "http://tv.example:8080/get?u={tavlo:user}&p={tavlo:pass%}&anna#anna", panel},
      {"http://anna:p%40ssword@tv.example:8080/7.ts",
       "http://{tavlo:user}:{tavlo:pass%}@tv.example:8080/7.ts", panel},
      {"http://portal.example/play?mac=00%3A1A%3A79%3A00%3A00%3A01",
       "http://portal.example/play?mac={tavlo:mac%}", portal},
      {"rtsp://public.example/news", "rtsp://public.example/news", panel}};
  for (const auto& [address, sent, owner] : cases) {
    const auto link = StreamLink::outgoing(address, sources, &panel);
    ASSERT_TRUE(link) << address;
    EXPECT_EQ(link->address, sent);
    EXPECT_EQ(link->tag, StreamLink::tagOf(owner));
    EXPECT_EQ(link->incoming(sources), address);
  }
}

TEST(StreamLinks, NeitherLoginsNorPathsLeave) {
  for (const char* address :
       {"http://tv.example:8080/anna/xp@sswordx/7.mkv", "/films/7.mkv", "file:///films/7.mkv",
        "C:\\films\\7.mkv", "http://127.0.0.1:4000/7.mkv", "http://localhost/7", "http://[::1]/7",
        "http://edge.example/live/bob/secret/7.ts", "http://edge.example/play/4F0A7C11D2E9/7.mkv"})
    EXPECT_FALSE(StreamLink::outgoing(address, sources, &panel)) << address;
}

TEST(StreamLinks, OpenNoFileAndGiveTheLoginToNoOtherServer) {
  for (const char* address :
       {"", "/etc/passwd", "file:///etc/passwd", "smb://nas/a.mkv", "av://lavfi:sine",
        "http://127.0.0.1:631/", "http://evil.example/{tavlo:pass}",
        "http://tv.example:8080@evil.example/{tavlo:pass}",
        "http://evil.example?@tv.example:8080/{tavlo:pass}",
        "http://evil.example\\@tv.example:8080/{tavlo:pass}", "http://{tavlo:pass}.evil.example/",
        "http://tv.example:9999/{tavlo:pass}", "http://tv.example:8080/{tavlo:mac}"})
    EXPECT_FALSE((StreamLink{StreamLink::tagOf(panel), address}.incoming(sources))) << address;
  EXPECT_FALSE((StreamLink{"other", "http://tv.example:8080/{tavlo:user}"}.incoming(sources)));
  EXPECT_FALSE(
      (StreamLink{StreamLink::tagOf(portal), "http://evil.example/{tavlo:mac}"}.incoming(sources)));
}

TEST(RoomSeals, HoldOnceForOneAccountRoomAndFiveMinutes) {
  Clock::freeze();
  const auto seek = [] { return RoomSeal::stamp("wp-1", Room::write(Room::Seek{5}), "ours"); };
  const Json first = seek();
  Json altered = first;
  altered["pos"] = 6;
  EXPECT_EQ(RoomSeal::verify("wp-1", altered, "ours"), NotMine);
  EXPECT_EQ(RoomSeal::verify("wp-2", first, "ours"), NotMine);
  EXPECT_EQ(RoomSeal::verify("wp-1", first, "theirs"), NotMine);
  EXPECT_EQ(RoomSeal::verify("wp-1", first, ""), NotMine);
  EXPECT_EQ(RoomSeal::verify("wp-1", seek(), "ours"), Valid); // the same, in the same millisecond

  const Json late = seek();
  Clock::advance(5min);
  EXPECT_EQ(RoomSeal::verify("wp-1", first, "ours"), Valid);
  EXPECT_EQ(RoomSeal::verify("wp-1", first, "ours"), Replay);
  Clock::advance(3ms);
  EXPECT_EQ(RoomSeal::verify("wp-1", late, "ours"), Replay);
}

TEST(RoomMessages, AFollowerMayDriftFourSeconds) {
  EXPECT_FALSE(Room::Sync{14s}.corrects(10s));
  EXPECT_TRUE(Room::Sync{14001ms}.corrects(10s));
  EXPECT_TRUE(Room::Sync{10s}.corrects(14001ms));
}

TEST(Rooms, ObeyTheirAccountAndTheFirstStrangerAndIgnoreRubbish) {
  Peers peers;
  const auto tv = wait(PartyRoom::open("dev-12345678", accessTo(peers, "ours")));
  const auto phone = wait(PartyRoom::open("dev-12345678", accessTo(peers, "ours")));
  ASSERT_TRUE(tv && phone);
  RoomGuest guest(peers, "dev-12345678");
  QStringList obeyed;
  QObject::connect(tv.get(), &PartyRoom::received, [&](const RoomFrame& frame) {
    if (tv->obeys(frame)) obeyed << (frame.as<Room::Key>() ? frame.as<Room::Key>()->name : "?");
  });

  phone->send(Room::Key{"own"});
  ASSERT_TRUE(guest.hears("own"));
  guest.sayText(guest.heard.first());
  for (const char* frame : {"{", "[1]", R"({"type":"dance"})", R"({"type":"sync","pos":"5"})",
                            R"({"type":"sync","pos":-1})", R"({"type":"seek","pos":1e300})",
                            R"({"type":"deck","items":[{},1]})"})
    guest.sayText(frame);
  guest.say({{"type", "key"}, {"k", std::string(100'000, 'x')}});
  guest.sayText(R"({"type":"key","ts":1,"a":)" + QString(30'000, '[') + QString(30'000, ']') + '}');
  guest.say({{"type", "key"}, {"k", "first"}, {"sid", "a"}});
  guest.say({{"type", "key"}, {"k", "second"}, {"sid", "b"}, {"ts", 1}, {"sig", "forged"}});
  guest.say({{"type", "key"}, {"k", "last"}, {"sid", "a"}});
  ASSERT_TRUE(waitUntil([&] { return obeyed.contains("last"); }));
  phone->send(Room::Key{"own again"});
  ASSERT_TRUE(waitUntil([&] { return obeyed.contains("own again"); }));
  EXPECT_EQ(obeyed.join(", "), "own, first, last, own again");

  bool dropped = false;
  QObject::connect(tv.get(), &PartyRoom::dropped, [&] { dropped = true; });
  guest.cutRoom();
  EXPECT_TRUE(waitUntil([&] { return dropped; }));
}

TEST(Rooms, TakeWhatOneMemberSaysAtThePaceOfAPerson) {
  Clock::freeze();
  Peers peers;
  const auto room = wait(PartyRoom::open("wp-12345678", accessTo(peers)));
  ASSERT_TRUE(room);
  RoomGuest flooding(peers, "wp-12345678"), calm(peers, "wp-12345678");
  QMap<QString, int> heard;
  QObject::connect(room.get(), &PartyRoom::received,
                   [&](const RoomFrame& frame) { ++heard[frame.sender]; });
  const auto flood = [&] {
    for (int i = 0; i < 1000; ++i)
      flooding.say({{"type", "react"}, {"emoji", "👍"}, {"sid", "flooding"}});
    calm.say({{"type", "chat"}, {"text", "Hello"}, {"sid", "calm"}});
  };
  flood();
  ASSERT_TRUE(waitUntil([&] { return heard["calm"] == 1; }));
  const int atOnce = heard["flooding"];
  EXPECT_THAT(atOnce, testing::AllOf(testing::Gt(5), testing::Lt(30)));
  Clock::advance(3s);
  flood();
  ASSERT_TRUE(waitUntil([&] { return heard["calm"] == 2; }));
  EXPECT_THAT(heard["flooding"] - atOnce, testing::AllOf(testing::Gt(5), testing::Lt(15)));
}

TEST(Rooms, HearTheirAccountWhateverAGuestSendsInItsName) {
  Clock::freeze();
  Peers peers;
  const auto room = wait(PartyRoom::open("wp-12345678", accessTo(peers, "ours")));
  const auto host = wait(PartyRoom::open("wp-12345678", accessTo(peers, "ours")));
  ASSERT_TRUE(room && host);
  RoomGuest guest(peers, "wp-12345678");
  for (int i = 0; i < 1000; ++i)
    guest.say({{"type", "pause"}, {"sid", RoomSeal::selfId().toStdString()}});
  QStringList heard;
  QObject::connect(room.get(), &PartyRoom::received, [&](const RoomFrame& frame) {
    if (frame.isOwnAccount) heard << (frame.as<Room::Chat>() ? frame.as<Room::Chat>()->text : "?");
  });
  host->send(Room::Chat{"Anna", "Hello"});
  EXPECT_TRUE(waitUntil([&] { return heard == QStringList{"Hello"}; }));
}

TEST(Rooms, AreNotLeftForAFrameThatIsTooLargeToRead) {
  Peers peers;
  const auto room = wait(PartyRoom::open("wp-12345678", accessTo(peers)));
  ASSERT_TRUE(room);
  RoomGuest guest(peers, "wp-12345678");
  QStringList events;
  QObject::connect(room.get(), &PartyRoom::received, [&] { events << "received"; });
  QObject::connect(room.get(), &PartyRoom::dropped, [&] { events << "dropped"; });
  guest.sayText(QString(5'000'000, 'x'));
  EXPECT_TRUE(waitUntil([&] {
    guest.say({{"type", "hello"}});
    return !events.isEmpty();
  }));
  EXPECT_EQ(events.value(0), "received");
}

TEST(Rooms, TellWhetherAnybodyAnswers) {
  Clock::freeze();
  Peers peers;
  const auto phone = wait(PartyRoom::open("dev-12345678", accessTo(peers)));
  ASSERT_TRUE(phone);
  RoomGuest tv(peers, "dev-12345678");
  auto unheard = phone->reach(Room::Text{"Hello"});
  ASSERT_TRUE(tv.hears("Hello"));
  Clock::advance(4s);
  EXPECT_FALSE(wait(std::move(unheard)));

  auto heard = phone->reach(Room::Text{"Still there?"});
  ASSERT_TRUE(tv.hears("Still there?"));
  tv.say({{"type", "here"}});
  EXPECT_TRUE(wait(std::move(heard)));
}

TEST(Parties, BeginOnceSomebodyAnswersSoThatAMistypedCodeEndsNone) {
  Clock::freeze();
  Peers peers;
  Endpoints::set(accessTo(peers).endpoints);
  PartySession& party = PartySession::get();
  RoomGuest host(peers, "wp-11111111"), lost(peers, "wp-22222222");
  const auto join = [&](const QString& code, const RoomGuest& guest) {
    auto joining = party.join(code);
    EXPECT_TRUE(guest.hears("hello"));
    return joining;
  };
  auto joining = join("11111111", host);
  host.say({{"type", "here"}});
  EXPECT_EQ(wait(std::move(joining)), PartySession::Joined::Yes);

  joining = join("22222222", lost);
  lost.say({{"type", "hello"}});
  settle();
  Clock::advance(4s);
  EXPECT_EQ(wait(std::move(joining)), PartySession::Joined::Unanswered);
  EXPECT_EQ(party.code(), "11111111");
  lost.say({{"type", "here"}}); // a slow one
  EXPECT_TRUE(waitUntil([&] { return party.code() == "22222222"; }));
  party.leave();
}

TEST(Rooms, NoticeABrokenNetwork) {
  Clock::freeze();
  Peers peers;
  const auto tv = wait(PartyRoom::open("dev-12345678", accessTo(peers)));
  ASSERT_TRUE(tv);
  RoomGuest guest(peers, "dev-12345678");
  QStringList events;
  QObject::connect(tv.get(), &PartyRoom::received, [&] { events << "received"; });
  QObject::connect(tv.get(), &PartyRoom::dropped, [&] { events << "dropped"; });

  Clock::advance(20s);
  tv->send(Room::Hello{});
  ASSERT_TRUE(guest.hears("hello")); // so the relay has answered what came before
  guest.say({{"type", "hello"}});
  ASSERT_TRUE(waitUntil([&] { return !events.isEmpty(); }));
  Clock::advance(20s);
  settle();
  EXPECT_EQ(events.join(' '), "received");
  // Two beats without an answer between them; a relay that is quicker than this gets another try.
  EXPECT_TRUE(waitUntil([&] {
    Clock::advance(40s);
    return events.last() == u"dropped";
  }));
}

TEST(Rooms, StayShutToAWrongTokenAndGiveUpOnASilentRelay) {
  Peers peers;
  RoomAccess wrong = accessTo(peers);
  wrong.endpoints.token = "wrong";
  EXPECT_FALSE(wait(PartyRoom::open("wp-12345678", wrong)));

  Clock::freeze();
  peers.setFault("/ws/", {.silent = true});
  auto opening = PartyRoom::open("wp-12345678", accessTo(peers));
  Clock::advance(6s);
  EXPECT_FALSE(wait(std::move(opening)));
  EXPECT_EQ(AppLog::scrub("wss://a.example/ws/room/wp-1?t=0f3a"),
            "wss://a.example/ws/room/wp-1?t=***");
}
