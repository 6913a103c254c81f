/*
 * Checks how an XMLTV document becomes the stored guide file, and what is read back from that
 * file. Most tests go one way: programme() and titled() write the XML, build() saves it and runs
 * buildGuideFile() on it, and stored() reads the outcome from guidePath(). Both paths are shared
 * state, so stored() shows what the last build left and has to be called after it. Times are
 * minutes from a fixed noon, which is also the moment the guide is built for.
 */
#include "base/files.h"
#include "guide/xmltv/guide_builder.h"
#include "guide/xmltv/xmltv_text.h"
#include "peers/gzip.h"
#include "support/testing.h"

using testing::ElementsAre;

namespace {

const QDateTime noon({2024, 1, 1}, {12, 0}, Qt::UTC);
const QByteArray channelA = R"(<channel id="a.fr"><display-name>Alpha</display-name></channel>)";

/// From so many minutes after noon, for an hour.
QByteArray programme(int minutes, const QByteArray& inside, const QByteArray& channel = "a.fr") {
  const auto time = [](int after) { return noon.addSecs(60 * after).toString(u"yyyyMMddHHmmss"); };
  return uR"(<programme start="%1 +0000" stop="%2 +0000" channel=")"_qs
             .arg(time(minutes), time(minutes + 60))
             .toUtf8() +
         channel + "\">" + inside + "</programme>\n";
}

QByteArray titled(int minutes, const QByteArray& title, const QByteArray& channel = "a.fr") {
  return programme(minutes, "<title>" + title + "</title>", channel);
}

QString guidePath() { return Paths::data("guide.json"); }

// The default channel has no name and asks for "a", which meets the "a.fr" of channelA without its
// ending. Gives the number of matched channels, or the failure as it came.
Result<int> build(const QByteArray& document,
                  const QList<GuideChannel>& channels = {{"1", "", "a"}}) {
  // EXPECT_ and not ASSERT_, because a function that returns a value cannot hold a fatal
  // assertion.
  EXPECT_TRUE(Files::writeAtomic(Paths::data("document"), document));
  const auto built = buildGuideFile(
      {Paths::data("document"), channels, noon, "http://host/\"a\".xml"}, guidePath());
  if (!built) return built.failure();
  return built->matched;
}

/// As they are read back from the file: "title" or "title/description".
QStringList stored(const QString& channelId = "1") {
  const auto guide = StoredGuide::read(guidePath());
  // A word in place of an empty list, so that an unreadable file differs from a channel without
  // programmes.
  if (!guide) return {"unreadable"};
  QStringList texts;
  for (const auto& row : guide->channels.value(channelId)) {
    const EpgProgram program = row.program();
    texts << program.title + (program.description.isEmpty() ? "" : "/" + program.description);
  }
  return texts;
}

} // namespace

// The offset is taken off to reach UTC: 12:00 +0100 is 11:00, so -60, and 12:00 -0530 is 17:30, so
// 330. Without a sign the offset counts for nothing, 24:00 is the midnight that ends the day, and
// a time without minutes is no time.
TEST(XmltvText, ReadsTimes) {
  const std::pair<const char*, std::optional<int>> minutesAfterNoon[] = {
      {"20240101120000 +0100", -60}, {" 20240101120000-0530 x", 330},    {"20240101120000", 0},
      {"202401011200 +02", -120},    {"20240101120000 0100", 0},         {"20240101240000", 720},
      {"2024010112", std::nullopt},  {"2024-01-01 12:00", std::nullopt}, {"", std::nullopt}};
  for (const auto& [text, minutes] : minutesAfterNoon)
    EXPECT_EQ(Xmltv::parseTime(text),
              minutes ? std::optional(noon.addSecs(60 * *minutes).toMSecsSinceEpoch())
                      : std::nullopt)
        << text;
}

TEST(GuideBuilder, MatchesByIdAndByNameButNeverByAnEmptyKey) {
  const QList<GuideChannel> channels{{"id", "Other", "CHANNEL1.com"},
                                     {"name", "FR| Télé & Co+ HD", ""},
                                     {"both", "Tele and Co plus", "channel-1"},
                                     {"greek", "Άλφα", "άλφα.gr"},
                                     {"late", "Late", ""}};
  // "name" has no id to ask for and can only match through the second display-name of its channel.
  // "l" is declared after its programme, which is too late for "Late". "άλφα.gr" and "бета.ru"
  // must not meet just because neither has a Latin letter before its ending.
  const QByteArray document =
      R"(<channel id="Channel1.fr"><display-name>x</display-name>
           <display-name lang="fr"> Télé &amp; Co + </display-name></channel>
         <channel id="бета.ru"><display-name>Бета</display-name></channel>
         <channel id="channel1"/>)" +
      titled(0, "One", "Channel1.fr") + titled(0, "Beta", "бета.ru") + titled(0, "No", "channel1") +
      titled(0, "Early", "l") + R"(<channel id="l"><display-name>Late</display-name></channel>)";

  // "id", "name" and "both" make three. The self-closed "channel1" comes after "Channel1.fr" and
  // takes nothing from it, so "No" appears nowhere.
  EXPECT_EQ(build(document, channels).valueOr(-1), 3);
  for (const char* id : {"id", "name", "both"}) EXPECT_THAT(stored(id), ElementsAre("One")) << id;
}

TEST(GuideBuilder, AnExactIdWinsAloneAndNamesKeepTheirScript) {
  // Each programme bears the id of its channel as its title, so stored() tells which channel was
  // chosen.
  const auto declared = [](const QByteArray& id, const QByteArray& name) {
    return "<channel id=\"" + id + "\"><display-name>" + name + "</display-name></channel>" +
           titled(0, id, id);
  };
  // "One.uk" meets "one.uk" in all but case, and so beats "one.us", which comes earlier and is
  // also called "One". Of two channels with the same name the first declared serves "One HD". If
  // Cyrillic letters were dropped, both last names would shrink to "24" and "a" would win over
  // "b".
  ASSERT_TRUE(
      build(declared("one.us", "One") + declared("one.uk", "Other") + declared("uno", "One") +
                declared("a", "Берег 24") + declared("b", "Волна 24"),
            {{"id", "UK| One", "One.uk"}, {"name", "One HD", ""}, {"script", "RU| Волна 24", ""}}));
  EXPECT_THAT(stored("id"), ElementsAre("one.uk"));
  EXPECT_THAT(stored("name"), ElementsAre("one.us"));
  EXPECT_THAT(stored("script"), ElementsAre("b"));
}

TEST(GuideBuilder, WritesTheStoredForm) {
  // The later programme is written first, to show that rows are sorted by start. The first title
  // with any text counts, put together from its CDATA and the character reference after it. The
  // "]],\"" in the other title looks like the end of a row and must not end one when read back.
  ASSERT_TRUE(build(channelA + titled(60, "B \"\\\t]],\"") +
                    programme(0, "<title/><title><![CDATA[A<]]>&#233;</title><title>no</title>"
                                 "<desc> d </desc>")));
  EXPECT_EQ(Files::read(guidePath()).valueOr({}),
            R"({"at":1704110400000,"matched":1,"url":"http://host/\"a\".xml","channels":{"1":[)"
            R"([1704110400000,1704114000000,"A<é","d"],)"
            R"([1704114000000,1704117600000,"B \"\\\t]],\"",""]]}})");
  EXPECT_EQ(StoredGuide::readHead(guidePath()), (XmltvStatus{noon, 1, "http://host/\"a\".xml"}));
  EXPECT_THAT(stored(), ElementsAre("A<é/d", "B \"\\\t]],\""));
}

// The guide reaches from a day before noon to two days after it. "over" ends exactly at the early
// limit and is dropped, while "first" ends a minute later and stays. "last" starts a minute before
// the late limit, "far" right on it. A start that is no time costs the programme.
TEST(GuideBuilder, KeepsThreeDaysAnd300ProgrammesOfWhichThePastGoesFirst) {
  constexpr int day = 24 * 60;
  ASSERT_TRUE(
      build(channelA + titled(-day - 60, "over") + titled(-day - 59, "first") +
            titled(2 * day - 1, "last") + titled(2 * day, "far") +
            R"(<programme start="soon" stop="20240101130000" channel="a.fr"></programme>)"));
  EXPECT_THAT(stored(), ElementsAre("first", "last"));

  // 299 times "soon" and one "far" fill the 300 places, so nothing of the past is left.
  ASSERT_TRUE(build(channelA + titled(-90, "old").repeated(700) + titled(-61, "just over") +
                    titled(20, "far") + titled(10, "soon").repeated(299)));
  EXPECT_EQ(stored(), QStringList(299, "soon") << "far");
  // With one place to spare, it goes to what ended last: "just over" ended a minute before noon,
  // "old" half an hour before.
  ASSERT_TRUE(build(channelA + titled(-90, "old").repeated(300) + titled(-61, "just over") +
                    titled(10, "soon").repeated(299)));
  EXPECT_EQ(stored(), QStringList("just over") + QStringList(299, "soon"));
}

// The limit is 400 UTF-16 units. 399 and "x" just fit; with "xy" the 401st gives way to the
// ellipsis. The emoji takes two units, of which only one would fit, so it goes as a whole and 399
// remain.
TEST(GuideBuilder, CutsLongDescriptionsBetweenCharacters) {
  const QString e399(399, u'é');
  const std::pair<QString, QString> cases[] = {
      {e399 + "x", e399 + "x"}, {e399 + "xy", e399 + "x…"}, {e399 + "😀", e399 + "…"}};
  for (const auto& [given, kept] : cases) {
    ASSERT_TRUE(build(channelA + programme(0, "<desc>" + given.toUtf8() + "</desc>")));
    EXPECT_THAT(stored(), ElementsAre("/" + kept));
  }
}

// Each damaged piece stands between two good programmes, which must both survive it. What is left
// of the piece itself varies: a missing end tag costs nothing, a title of three million characters
// costs the whole programme, and 100,000 open tags still leave the text before them.
TEST(GuideBuilder, AFaultCostsNoMoreThanItsOwnProgramme) {
  const std::pair<QByteArray, QStringList> cases[] = {
      {titled(1, "Tom & Jerry&nbsp;"), {"Tom & Jerry "}},
      {titled(1, "1 < 2"), {"1"}},
      {titled(1, "a<br>b"), {"ab"}},
      {titled(1, "a\x01\xff"
                 "b"),
       {"a\x01\uFFFDb"}},
      {titled(1, "no end").replace("</programme>", ""), {"no end"}},
      {programme(1, "").replace("></programme>", "/>"), {}},
      {"<!-- " + titled(1, "comment") + " -->", {}},
      {titled(1, QByteArray(3'000'000, 'x')), {}},
      {titled(1, "deep" + QByteArray("<b>").repeated(100'000)), {"deep"}},
  };
  for (const auto& [damaged, left] : cases) {
    ASSERT_TRUE(build(channelA + titled(0, "A &amp; B") + damaged + titled(2, "C &amp; D")));
    // Only the end of the piece is printed, as some are very long.
    EXPECT_EQ(stored(), QStringList{"A & B"} + left + QStringList{"C & D"})
        << damaged.right(60).toStdString();
  }
}

// The charset is decided text by text: "Été" is valid UTF-8 and is read as such in spite of the
// declaration. In the first case 0x9c and 0x92 are letters and signs of Windows-1252, which
// ISO-8859-1 itself does not have there.
TEST(GuideBuilder, BelievesInACharsetWhereTheTextIsNotUtf8) {
  const std::tuple<QByteArray, QByteArray, QString> cases[] = {
      {"ISO-8859-1", "Le c\x9cur de l\x92\xe9t\xe9", "Le cœur de l’été"},
      {"windows-1251", "\xca\xf3\xf5\xed\xff", "Кухня"}};
  for (const auto& [charset, written, title] : cases) {
    ASSERT_TRUE(build(R"(<?xml version="1.0" encoding=")" + charset + R"("?><tv>)" + channelA +
                      titled(0, written) + titled(1, "Été")));
    EXPECT_THAT(stored(), ElementsAre(title, "Été"));
  }
}

TEST(GuideBuilder, FindsEveryElementWhereverABlockEnds) {
  const QByteArray tail = "<!-- <programme> -->" + titled(0, "A") + titled(1, "B");
  // With the channel in front, these blanks end exactly at 1 MiB.
  const QByteArray blanks(1024 * 1024 - channelA.size(), ' ');
  // Each round moves the tail one byte further across the 1 MiB mark, so that the mark cuts once
  // at each place in the comment, in the first programme and in the opening of the second.
  for (qsizetype before = 0; before < tail.size() / 2 + 20; ++before) {
    ASSERT_TRUE(build(channelA + blanks.chopped(before) + tail));
    ASSERT_THAT(stored(), ElementsAre("A", "B")) << before;
  }
}

// Two gzip members in a row read as one document. If the second breaks off, the build still
// succeeds with what came before.
TEST(GuideBuilder, ReadsJoinedAndCutOffGzipFiles) {
  const QByteArray first = gzipped(channelA + titled(0, "A"));
  const QByteArray second = gzipped(titled(1, "B"));
  ASSERT_TRUE(build(first + second));
  EXPECT_THAT(stored(), ElementsAre("A", "B"));
  ASSERT_TRUE(build(first + second.left(second.size() / 2)));
  EXPECT_THAT(stored(), ElementsAre("A"));
}

// A document without any guide in it is a failure. A real guide in which no channel is found is a
// success with 0 matches, and its file is written and readable, hence the empty list and not
// "unreadable".
TEST(GuideBuilder, TellsAnErrorPageFromAGuideThatMatchesNothing) {
  for (const char* document : {"", "<html><body>Try later</body></html>", "\x1f\x8b rubbish"})
    EXPECT_FALSE(build(document)) << document;
  EXPECT_EQ(build(channelA + titled(0, "A"), {{"1", "Other", "other"}}).valueOr(-1), 0);
  EXPECT_THAT(stored(), ElementsAre());
}

// stored() asks for channel "1" only, yet a short row or a cut in channel "2" makes the file
// unreadable for it as well. A number or null in place of a title or description is taken as text.
TEST(StoredGuide, AnyFaultFailsTheWholeFile) {
  const std::pair<const char*, const char*> cases[] = {
      {R"({"channels": {"1": [[1, 2, 1984, null]], "2": []}})", "1984/null"},
      {R"({"channels":{"1":[[1,2,"a",""]],"2":[[1,2,"a"]]}})", "unreadable"},
      {R"({"channels":{"1":[[1,2,"a",""]],"2":[[1,2)", "unreadable"},
      {R"({"channels":{"1":[["1",2,"a",""]]}})", "unreadable"},
      {R"([1,2])", "unreadable"}};
  for (const auto& [file, outcome] : cases) {
    ASSERT_TRUE(Files::writeAtomic(guidePath(), QByteArray(file)));
    EXPECT_THAT(stored(), ElementsAre(outcome)) << file;
    // None of these files has the time, count and address that make up the head, not even the
    // first, whose rows can be read.
    EXPECT_FALSE(StoredGuide::readHead(guidePath()));
  }
}
