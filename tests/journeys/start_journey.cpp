#include "app/unset_hooks.h"
#include "journeys/harness/journey.h"
#include "store/store.h"
#include "support/testing.h"

TEST(Start, TheFirstOneAsksAboutDiagnosticsBeforeAnythingIsSent) {
  Journey tv;
  tv.start();
  ASSERT_TRUE(tv.waitForFocus("Accept"));
  tv.picture("consent");
  EXPECT_EQ(tv.walk("Back Right Left"), "Accept > Decline > Accept");
  EXPECT_EQ(tv.peers.count("/backend"), 0);

  tv.press("OK");
  EXPECT_TRUE(waitUntil([&] { return tv.peers.count("/metrics/usage") == 1; }));
  EXPECT_TRUE(waitUntil([&] { return tv.peers.count("/event") >= 2; }));
  EXPECT_NE(Pages::get().root()->name(), "consent");
}

TEST(Start, AHookOnTheListOfUnsetOnesIsNotSet) {
  Journey tv;
  tv.start();
  for (const UnsetHook& hook : unsetHooks()) EXPECT_FALSE(hook.isSet) << hook.service;
}
