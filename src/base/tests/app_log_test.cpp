/*
 * Checks what the journal hides, how it shortens, and how it joins the previous run's lines to
 * those of this one.
 */
#include "base/app_log.h"
#include "base/files.h"
#include "support/testing.h"

TEST(AppLog, MasksCredentials) {
  // Names of parameters match in either case and are kept, while their values go. A path is masked
  // only behind an address, so the last text stays as it is.
  for (const auto& [text, masked] : {
           std::pair{"get.php?Username=anna&password=s3&type=m3u",
                     "get.php?Username=***&password=***&type=m3u"},
           {"http://h:80/live/anna/s3/1.ts", "http://h:80/live/***/***/1.ts"},
           {"open http://h/anna/s3/123.ts failed", "open http://h/***/***/123.ts failed"},
           {"rtsp://anna:s3@h/x", "rtsp://***@h/x"},
           {"mac=00%3A1A%3A79%3A00; x", "mac=***; x"},
           {"/live/no/address/here", "/live/no/address/here"},
       })
    EXPECT_EQ(AppLog::scrub(text), masked);
}

TEST(AppLog, MasksBeforeItCuts) {
  // The padding puts the address at characters 373 to 407. Cut inside it first, the text might no
  // longer look like an address, and the name at 387 would stay readable.
  AppLog::add("mpv", QString(372, u'x') + " http://h/live/anna/secret-word/1.ts");
  EXPECT_FALSE(AppLog::dump(1).contains("anna"));
}

TEST(AppLog, KeepsThePreviousRunAndTheLinesFromBeforeItOpened) {
  // The line of 13,000 characters is too long for the tail, which must then begin at a whole line.
  ASSERT_TRUE(Files::writeAtomic(Paths::data("logs/session.log"),
                                 QByteArray(13'000, 'x') + "\nlast words\n"));
  AppLog::add("app", "early");
  AppLog::init();
  AppLog::add("err", "urgent");
  EXPECT_TRUE(waitUntil(
      [] { return Files::read(Paths::data("logs/session.log"))->endsWith("[err] urgent\n"); }));
  EXPECT_EQ(AppLog::previousSessionTail(), "last words\n");
  EXPECT_THAT(AppLog::todayJournal().toStdString(),
              testing::ContainsRegex("last words\n\n=== this session ===\n.* \\[app\\] early"));
}
