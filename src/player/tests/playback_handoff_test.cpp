#include "player/playback_handoff.h"

#include "support/testing.h"

namespace {

using FreshAddress = Pending<std::optional<PlayRequest>>;

struct Handoff : testing::Test {
  /// Starts a run whose address comes when the test gives it.
  FreshAddress run() {
    const FreshAddress address;
    detach(handoff->run([address] { return asTask(address); }));
    return address;
  }
  static void give(const FreshAddress& address, const QString& url) {
    address.resolve(PlayRequest{.url = url});
    settle();
  }
  QString afterTheStop() {
    stopped.resolve();
    settle();
    return steps.join(' ');
  }

  QStringList steps;
  bool visible = true;
  Pending<> stopped;
  std::optional<PlaybackHandoff> handoff{PlaybackHandoff::Steps{
      .stillWanted = [this] { return visible; },
      .stop = [this] { return steps << "stop", stopped; },
      .replace = [this](const PlayRequest& request) { steps << request.url; },
      .recover = [this] { steps << "recover"; }}};
};

} // namespace

TEST_F(Handoff, TheLatestWishWinsEvenIfAnOlderAddressComesFirst) {
  const auto first = run();
  const auto second = run();
  give(first, "first");
  give(second, "second");
  EXPECT_EQ(afterTheStop(), "stop second");
}

TEST_F(Handoff, NothingIsStoppedWithoutAnAddressOrAfterACancel) {
  give(run(), "");
  const auto cancelled = run();
  handoff->cancel();
  give(cancelled, "cancelled");
  EXPECT_EQ(afterTheStop(), "");
}

TEST_F(Handoff, WhatWasLeftEarlyIsReplacedOrComesBack) {
  handoff->leaveEarly();
  give(run(), "");
  handoff->leaveEarly();
  give(run(), "next");
  handoff->comeBack();
  EXPECT_EQ(afterTheStop(), "stop recover stop stop next");
}

TEST_F(Handoff, AStopThatHasBegunIsSeenThrough) {
  give(run(), "first");
  handoff->cancel();
  give(run(), "second");
  EXPECT_EQ(afterTheStop(), "stop first");
}

TEST_F(Handoff, APlayerThatWasHiddenMeanwhileGetsItsStreamBack) {
  give(run(), "first");
  visible = false;
  EXPECT_EQ(afterTheStop(), "stop recover");
  EXPECT_FALSE(handoff->isBusy());
}

TEST_F(Handoff, ItsOwnerMayGoAtAnyTime) {
  give(run(), "first");
  handoff.reset();
  EXPECT_EQ(afterTheStop(), "stop");
}
