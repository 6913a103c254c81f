/*
 * Plays films, episodes, live channels and archive streams of the peers through libmpv, with no
 * real output and no pacing. `play` makes a new player for one address, gathers what its events
 * tell into a `Playback`, and returns when the file ends. The tests then compare that record with
 * the length, language and subtitle they expect. Two of them allow a single connection, so a
 * player that opened a second one beside it would show up as a refusal or a failed playback.
 */
#include "asking.h"

#include <clocale>
#include <mpv/client.h>

namespace {

/// What libmpv made of an address, played as fast as it can.
struct Playback {
  bool reachedTheEnd = false;
  // The furthest position seen, in seconds. It stays 0 when nothing was played.
  double lastPosition = 0;
  QString audioLanguage;
  QStringList subtitles;
  QStringList complaints;
};

using Options = std::vector<std::pair<const char*, const char*>>;

// Blocks until the player reports the end of the file, also when loading failed; there is no time
// limit here. The fixed options come after the caller's, so they win when both set the same name.
Playback play(const QString& url, Options options = {}) {
  // libmpv needs "C" number formatting, and `mpv_create` returns null under another LC_NUMERIC.
  std::setlocale(LC_NUMERIC, "C");
  const std::unique_ptr<mpv_handle, decltype(&mpv_terminate_destroy)> owner(mpv_create(),
                                                                            mpv_terminate_destroy);
  auto* mpv = owner.get();
  options.insert(options.end(), {{"vo", "null"},
                                 {"ao", "null"},
                                 {"ao-null-untimed", "yes"},
                                 {"untimed", "yes"},
                                 {"ytdl", "no"},
                                 {"load-scripts", "no"}});
  // Set before `mpv_initialize`, because some options, such as those about scripts, have no effect
  // later.
  for (const auto& [name, value] : options) EXPECT_EQ(mpv_set_option_string(mpv, name, value), 0);
  EXPECT_EQ(mpv_initialize(mpv), 0);
  mpv_request_log_messages(mpv, "warn");
  // Asked for as text, so that one branch can read all three. A property without a value arrives
  // with another format and is skipped below.
  for (const auto* name : {"time-pos", "sub-text", "current-tracks/audio/lang"})
    mpv_observe_property(mpv, 0, name, MPV_FORMAT_STRING);
  const auto address = url.toUtf8();
  const char* command[] = {"loadfile", address.constData(), nullptr};
  mpv_command(mpv, command);

  Playback seen;
  while (true) {
    const auto* event = mpv_wait_event(mpv, -1);
    if (event->event_id == MPV_EVENT_END_FILE) {
      const auto* end = static_cast<mpv_event_end_file*>(event->data);
      // A playback that broke off ends with another reason, so the flag stays false while the rest
      // of the record is still returned.
      seen.reachedTheEnd = end->reason == MPV_END_FILE_REASON_EOF;
      return seen;
    }
    if (event->event_id == MPV_EVENT_LOG_MESSAGE) {
      // Unpaced, sound and picture run apart; only what reads the stream has a say.
      const auto* message = static_cast<mpv_event_log_message*>(event->data);
      const QString text = message->text;
      if (QByteArray(message->prefix).startsWith("ffmpeg") || text.contains("PTS"))
        seen.complaints.append(text);
    }
    if (event->event_id != MPV_EVENT_PROPERTY_CHANGE) continue;
    const auto* property = static_cast<mpv_event_property*>(event->data);
    if (property->format != MPV_FORMAT_STRING) continue;
    const QString name = property->name;
    // Event data belongs to libmpv and lasts until the next `mpv_wait_event`, so the text is
    // copied here.
    const QString value = *static_cast<char**>(property->data);
    if (name == "time-pos") {
      seen.lastPosition = std::max(seen.lastPosition, value.toDouble());
    } else if (name == "sub-text") {
      // Changes are kept in order, and the text may also become empty between two lines. That's
      // why the test looks for one line among them and not for an exact list.
      seen.subtitles.append(value);
    } else {
      seen.audioLanguage = value;
    }
  }
}

} // namespace

TEST(Clips, PlayToTheEndWithEveryTrackOnOneConnection) {
  Peers peers({.connectionLimit = 1});
  const struct {
    QString url;
    int seconds;
    const char* language;
    QString line;
  } cases[] = {
      {peers.filmUrl(0, "mkv"), Peers::filmSeconds, "fre", "Si la brume se lève, oui."},
      {peers.filmUrl(0, "mp4"), Peers::filmSeconds, "eng", "If the fog lifts, yes."},
      {peers.episodeUrl(0, "mkv"), Peers::episodeSeconds, "eng", "If the fog lifts, yes."},
      {peers.episodeUrl(0, "mp4"), Peers::episodeSeconds, "fre", "Si la brume se lève, oui."},
  };
  for (const auto& [url, seconds, language, line] : cases) {
    SCOPED_TRACE(url.toStdString());
    const auto seen = play(url, {{"alang", language}, {"slang", language}});
    EXPECT_TRUE(seen.reachedTheEnd);
    EXPECT_NEAR(seen.lastPosition, seconds, 4);
    EXPECT_EQ(seen.audioLanguage, language);
    EXPECT_THAT(seen.subtitles, testing::Contains(line));
    EXPECT_THAT(seen.complaints, testing::IsEmpty());
    // The next case needs the only connection. The peers must first notice that the player has
    // gone, and the clock then skips the second for which a line may stay taken after closing.
    ASSERT_TRUE(waitUntil([&] { return peers.openStreams() == 0; }));
    Clock::advance(1s);
  }
}

TEST(Clips, CanBeSoughtOnOneConnection) {
  Peers peers({.connectionLimit = 1});
  for (const auto* extension : {"mkv", "mp4"}) {
    // Forgets the requests of the previous format, so that the count below belongs to this one.
    peers.clearRequests();
    const auto seen = play(peers.filmUrl(0, extension), {{"start", "160"}});
    EXPECT_NEAR(seen.lastPosition, Peers::filmSeconds, 4) << extension;
    // More than one request means that the player asked again from another place instead of
    // reading through to second 160.
    EXPECT_GT(peers.count(), 1) << extension;
  }
  EXPECT_EQ(peers.refusedStreams(Account::Good), 0);
}

TEST(Clips, LiveLoopsHaveNoSeam) {
  Peers peers({.liveHeadStart = 60});
  const auto login = Login::of(Account::Good).inPath();
  const std::pair<QString, const char*> cases[] = {
      {peers.liveUrl(0), "50"},
      {peers.liveUrl(1, "m3u8"), "4"},
      {peers.address() + "/timeshift/" + login + "/1/2025-03-03:09-05/1004.ts", "60"},
      {peers.address() + "/flussonic/" + login + "/1007/index-1700000000-50.m3u8", "50"},
  };
  for (const auto& [url, seconds] : cases) {
    SCOPED_TRACE(url.toStdString());
    // `end` makes the player stop at that position and report a normal end, even where the stream
    // itself would go on. With the tolerance of 3, an end at "50" accepts a last position from 47
    // to 53.
    const auto seen = play(url, {{"end", seconds}});
    EXPECT_TRUE(seen.reachedTheEnd);
    EXPECT_NEAR(seen.lastPosition, QString(seconds).toDouble(), 3);
    EXPECT_THAT(seen.complaints, testing::IsEmpty());
  }
}
