// How soon what one program does takes effect in another, through the peers' relay. Each time
// also holds the step's way to the other process.

#include "journeys/harness/journey.h"
#include "journeys/harness/other_device.h"
#include "player/testing/watching.h"
#include "rooms/party_session.h"
#include "support/measuring.h"
#include "together/device_pairing.h"

namespace {

// An even number, so that the pauses in measureParty, which switch to and fro, end as they began.
constexpr int rounds = 20;

// The effect must not hold yet when the step begins, or the time would be near zero. Begin doesn't
// wait for the step's end; finish collects its result once the time has been taken.
double untilEffect(OtherDevice& other, const QString& step, const std::function<bool()>& effect) {
  idle(400ms);
  const double time = millisecondsOf([&] {
    other.begin(step);
    require(waitUntil(effect), "a step had no effect");
  });
  require(other.finish(), "a step failed");
  return time;
}

// The pairing code is read only after the page says that it is receiving. The phone then opens its
// own party page, enters the code and goes to an arrow key.
void measureRemote(Journey& tv, OtherDevice& phone) {
  Pages::get().push("party");
  require(tv.choose("Receive (pair this TV)") && tv.waitFor("is receiving"), "no room");
  require(phone.does({"open=party", "choose=Remote (drive the TV)", "see=00000000",
                      "fill=" + DevicePairing::get().code(), "choose=OK", "goto=▼"}),
          "no remote");
  Times times;
  for (int round = 0; round < rounds; ++round) {
    // The phone's focus goes to the arrow before the clock starts, so the time is that of OK
    // alone. Down and up alternate, which leaves the other's focus room to move each time.
    require(phone.does({round % 2 ? "goto=▲" : "goto=▼"}), "no key");
    const QString before = tv.focused();
    times.push_back(untilEffect(phone, "OK", [&] { return tv.focused() != before; }));
  }
  reportSpread("a remote's key moves the other's focus", times, "ms", 100, 90);
}

void measureParty(OtherDevice& member) {
  detach(openPlayer(requestToPlay(firstCategory(MediaKind::vod).first(), 10)));
  require(waitUntil([] { return onScreen().isOpened(); }) && wait(PartySession::get().host()),
          "no party");
  require(member.does({"open=party", "choose=Join a watch party", "see=00000000",
                       "fill=" + PartySession::get().code(), "choose=OK"}) &&
              waitUntil([&] { return member.position() > 12; }),
          "no member");

  Times pauses, seeks;
  // Seeks are counted, since the position also moves while the film plays. Each round adds one, so
  // round 3 waits for the fourth.
  int sought = 0;
  // Ends the connection with this function, before the counter that the lambda refers to is gone.
  const QObject listener;
  QObject::connect(&onScreen(), &Playback::sought, &listener, [&] { ++sought; });
  for (int round = 0; round < rounds; ++round) {
    const bool played = onScreen().wantsPlaying();
    pauses.push_back(untilEffect(member, "K", [&] { return onScreen().wantsPlaying() != played; }));
    // The targets alternate between 60 and 20 seconds, so no seek leads to where the last one did.
    seeks.push_back(
        untilEffect(member, round % 2 ? "seek=20" : "seek=60", [&] { return sought > round; }));
  }
  reportSpread("a member's pause reaches the other's engine", pauses, "ms", 100, 90);
  reportSpread("a member's seek reaches the other's engine", seeks, "ms", 100, 90);

  require(member.does({"stall=6000"}), "no stall");
  // One whole period and a second more, so that a sync falls into the wait.
  idle(PlayerParty::syncPeriod + 1s);
  // The member's position is asked for first, so the way of its answer counts in the gap as well.
  // A limit of 4 s is below the stall's 6 s: it can't be met unless the two have drawn closer.
  const double behind = member.position();
  report("apart, one sync after a stall of 6 s", std::abs(onScreen().position() - behind), "s", 4);
}

} // namespace

int main(int argc, char** argv) {
  prepareUnattendedRun();
  Benchmark benchmark(argc, argv);
  Journey tv;
  tv.moveIn({.sources = {sourceOf(tv.peers.panel())}});
  tv.start();
  require(tv.waitForPage("shell"), "no start");
  {
    // The block ends the other device before the benchmark finishes, while the peers it was given
    // still exist.
    OtherDevice other(tv.peers);
    measureRemote(tv, other);
    measureParty(other);
  }
  benchmark.finish();
}
