/*
 * Checks the search for programmes by title, over those recorded with EpgSearch::record() and
 * those in a source's guide file. channelsFound() searches source "s" and gives the channels in
 * the order of the hits, so one comparison covers both choice and order. The file has to be
 * written and prepare() awaited before the search can be expected to know it.
 */
#include "base/files.h"
#include "guide/search/epg_search.h"
#include "guide/tests/fixture.h"
#include "guide/xmltv/xmltv_guide.h"

#include <QDir>

namespace {

using ProgramSearch = GuideTest;

EpgProgram airing(const QString& title, const QDateTime& start) {
  return {.title = title, .start = start, .end = start.addSecs(3600)};
}

QStringList channelsFound(const QString& query, const EpgSearch::Scope& scope = {}) {
  QStringList ids;
  for (const auto& hit : wait(EpgSearch::search("s", query, scope))) ids << hit.channelId;
  return ids;
}

// "ended" stops exactly at the frozen present and no longer counts. Case and accents make no
// difference, and the programme of another source stays out. The running one was recorded last of
// its source, but starts first.
TEST_F(ProgramSearch, FindsWhatRunsOrComesEarliestFirst) {
  Clock::freeze();
  EpgSearch::record("s", "later", {airing("Un ÉTÉ à Ost", march(20))});
  EpgSearch::record("s", "ended", {airing("Été", Clock::now().addSecs(-3600))});
  EpgSearch::record("s", "running", {airing("L'été", march(14)), airing("News", march(15))});
  EpgSearch::record("other", "elsewhere", {airing("Été", march(16))});
  EXPECT_EQ(channelsFound("ete"), QStringList({"running", "later"}));
  EXPECT_EQ(channelsFound("et!"), QStringList());
}

TEST_F(ProgramSearch, TheGuideFileJoinsInAndOnlyWhatMayBeSeenTakesAPlace) {
  Json channels = Json::object();
  for (int channel = 0; channel < 40; ++channel) {
    // A minute apart, so the order of the hits is the order of the channel numbers.
    const qint64 start = march(16, channel).toMSecsSinceEpoch();
    channels[std::to_string(channel)] = Json::array({{start, start + 3'600'000, "Quiz", ""}});
  }
  const qint64 evening = march(20).toMSecsSinceEpoch();
  // The title is escaped once more than plain text and the description twice more. Both must come
  // out with a simple "&".
  channels["art"] =
      Json::array({{evening, evening + 3'600'000, "Kunst &amp; Krempel", "Alt &amp;amp; neu"}});
  const Json guide{{"at", Clock::nowMs()}, {"matched", 41}, {"url", "u"}, {"channels", channels}};
  ASSERT_TRUE(Files::writeAtomic(QDir(XmltvGuide::dir()).filePath("s.json"),
                                 QByteArray::fromStdString(guide.dump())));
  // The same programme as in the file. It must show up once, which the "0", "1", "2" below would
  // reveal.
  EpgSearch::record("s", "1", {airing("Quiz", march(16, 1))});
  wait(EpgSearch::prepare("s"));

  const QStringList all = channelsFound("quiz");
  EXPECT_EQ(all.size(), 30);
  EXPECT_EQ(all.mid(0, 3), QStringList({"0", "1", "2"}));
  // Channel 39 is the last of 40 and beyond the 30 places. It is found only if channels are
  // filtered before the hits are cut off.
  EXPECT_EQ(channelsFound("quiz", {.hasChannel = [](const QString& id) { return id == u"39"; }}),
            QStringList{"39"});

  const auto escaped = wait(EpgSearch::search("s", "kunst krempel", {}));
  ASSERT_EQ(escaped.size(), 1);
  EXPECT_EQ(escaped[0].program.title + escaped[0].program.description, "Kunst & KrempelAlt & neu");
}

} // namespace
