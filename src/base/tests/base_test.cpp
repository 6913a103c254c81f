/*
 * Pins down the small helpers for JSON, charsets, patterns, addresses and files, mostly with
 * tables of an input and what must come out. Many cases are input that a strict reader would
 * refuse or misread.
 */
#include "base/address.h"
#include "base/charset.h"
#include "base/files.h"
#include "base/json.h"
#include "base/pattern.h"
#include "support/testing.h"

#include <QDir>

TEST(Json, KeepsMemberOrderAndKindsOfNumbers) {
  // 9007199254740993 is 2^53 + 1, which a double can't hold, so whole numbers must not pass
  // through one. 1 and 1.0 must stay apart too.
  const char* text = R"({"z":1,"a":1.0,"m":[9007199254740993,"é"]})";
  EXPECT_EQ(json::dump(*json::parse(text)), text);
}

TEST(Json, DirtyTextGetsThrough) {
  for (const auto& [dirty, clean] :
       {std::pair{"\xef\xbb\xbf\"a\"", u"a"_qs},
        {"\"a\xff!\"", u"a\ufffd!"_qs},
        {R"("\ud83d! \ud83d\ude00 \\ud83d")", u"\ufffd! 😀 \\ud83d"_qs}})
    EXPECT_EQ(json::text(json::parse(dirty).value_or(Json())), clean);
  EXPECT_FALSE(json::parse("<html>"));
  // A parser that calls itself for each bracket could run out of stack here; this must end as an
  // ordinary failure.
  EXPECT_FALSE(json::parse(QByteArray(100'000, '[') + QByteArray(100'000, ']')));
}

TEST(Charset, IsGuessedFromTheMarkOrTheBytes) {
  const QString text = u"Été"_qs;
  // Text labelled iso-8859-1 is read as windows-1252, where 0x80 is the euro sign. 0x81 has no
  // character there and comes through as U+0081.
  EXPECT_EQ(decodedText("\x80 \x84 \x8c \x92\xe9t\xe9 c\x9cur \x9f \x81", "iso-8859-1"),
            u"€ „ Œ ’été cœur Ÿ \u0081"_qs);
  QStringEncoder utf16(QStringConverter::Utf16BE, QStringConverter::Flag::WriteBom);
  // UTF-8 without and with a mark, Latin-1, and UTF-16 in both byte orders. The literal with zero
  // bytes needs its length of 8, or it would end at the first of them.
  for (const QByteArray& bytes :
       {text.toUtf8(), "\xef\xbb\xbf" + text.toUtf8(), text.toLatin1(),
        QByteArray("\xff\xfe\xc9\0t\0\xe9\0", 8), QByteArray(utf16.encode(text))})
    EXPECT_EQ(decodedText(bytes), text);
}

TEST(Charset, IsTheNamedOneUnlessTheTextIsUtf8AllTheSame) {
  // The label decides for the first three. Bytes that are valid UTF-8 overrule it, and a label
  // that is unknown or can't fit the bytes, as us-ascii can't fit 0xC9, leaves them to be guessed.
  const std::tuple<QByteArray, QByteArray, QString> cases[] = {
      {"\xca\xf3\xf5\xed\xff", "windows-1251", "Кухня"},
      {"\xc7ukur B\xf6l\xfcm \xfe\xfd\xf0", "ISO-8859-9", "Çukur Bölüm şığ"},
      {"Ranczo \xb3\xb9ka", "windows-1250", "Ranczo łąka"},
      {"Кухня", "windows-1251", "Кухня"},
      {"Été", "iso-8859-1", "Été"},
      {"\xc9t\xe9", "us-ascii", "Été"},
      {"\xc9t\xe9", "klingon", "Été"}};
  for (const auto& [bytes, charset, text] : cases) EXPECT_EQ(decodedText(bytes, charset), text);
}

TEST(Json, ReadsNumbersAndTextsForEachOther) {
  const Json row = *json::parse(R"({"id":12,"n":"7","r":"4.5","x":"nan","none":null})");
  // A null member is passed over like an absent one, so the number 12 is found and given as text.
  EXPECT_EQ(json::text(json::first(row, {"none", "absent", "id"})), "12");
  EXPECT_EQ(json::integer(json::at(row, "n")), 7);
  EXPECT_EQ(json::number(json::at(row, "r")), 4.5);
  EXPECT_FALSE(json::number(json::at(row, "x")));
  // Looking inside a number gives null, so lookups can be chained without a check at each step.
  EXPECT_TRUE(json::at(json::at(row, "id"), "deeper").is_null());
}

TEST(Pattern, MeansWhatEcmaScriptMeans) {
  struct Case {
    QStringView pattern, text;
    bool matches;
  };
  // Where ECMAScript differs from other engines: \s takes in U+00A0 and U+FEFF, $ doesn't match
  // before a final line break, and the dot stops at U+2028. \b knows only ASCII letters, so there
  // is no boundary before é. The emoji is two UTF-16 units, hence .{2}.
  for (const auto& [pattern, text, matches] : std::initializer_list<Case>{
           {uR"(a\sb)", u"a\u00a0b", true},
           {uR"(a[\s-]b)", u"a\ufeffb", true},
           {uR"(a\Sb)", u"a\u00a0b", false},
           {u"a$", u"a\n", false},
           {u"a.b", u"a\u2028b", false},
           {uR"(\bé)", u" é", false},
           {u"é", u"É", true},
           {u"[eé]t", u"ÉT", true},
           {u"s", u"ſ", false},
           {u"^.{2}$", u"😀", true},
           {uR"(\u00e9)", u"é", true},
       })
    EXPECT_EQ(Pattern(pattern, Pattern::IgnoreCase).test(text), matches) << pattern.toString();
}

TEST(Pattern, ReplacesAndSplits) {
  EXPECT_EQ(Pattern(u"(a)|(b)").replaced("xaby", u"<$2>"), "x<><b>y");
  // Empty matches count: one before a, one before b, then the x itself, an empty one right behind
  // it, and one at the end.
  EXPECT_EQ(Pattern(u"x*").replaced("abxc", u"-"), "-a-b--c-");
  EXPECT_EQ(Pattern(u", *").split(u"a,  b,,c"), QStringList({"a", "b", "", "c"}));
}

TEST(Address, OnlyNetworkSchemesAreStreams) {
  for (const auto good : {u"HTTP://h/1.ts", u"rtmps://h/x", u"udp://@239.0.0.1:1234"})
    EXPECT_TRUE(Address::isStream(good));
  for (const auto bad : {u"file:///etc/passwd", u"/etc/passwd", u"av://lavfi:x", u"edl://http://h"})
    EXPECT_FALSE(Address::isStream(bad));
  // A plus sign must be encoded, since many servers read a bare one in a query as a space.
  EXPECT_EQ(Address::withQuery("http://h/p", {{"b", "a+b &é"}, {"a", ""}}),
            "http://h/p?b=a%2Bb%20%26%C3%A9&a=");
}

TEST(Address, CarriesTheHeadersThatItsServerWants) {
  // Headers follow a bar, percent-encoded or plain, and "referrer" counts as Referer. In the third
  // case none gets through: a line break in a value could start a header of its own, and the rest
  // are not permitted, nameless or empty. In the last, what follows the bar is no header, so the
  // bar belongs to the address.
  const std::pair<QString, QString> cases[] = {
      {"http://h/1.ts|User-Agent=A B/1 (x; y)&Referer=http://r/", "A B/1 (x; y)|http://r/"},
      {"http://h/1.ts|user-agent=A%2FB&referrer=http%3A%2F%2Fr%2F%3Fa%3D1%26b",
       "A/B|http://r/?a=1&b"},
      {"http://h/1.ts|User-Agent=A%0D%0AHost: evil&Range=bytes=1-&verifypeer=false&=x&Referer=",
       ""},
      {"http://h/a|b.ts?c=d", ""},
  };
  for (const auto& [address, expected] : cases) {
    QStringList values;
    for (const auto& [name, value] : Address::headersOf(address)) values << value;
    EXPECT_EQ(values.join(u'|'), expected);
    const QString written = Address::withHeaders(address, Address::headersOf(address));
    EXPECT_EQ(Address::headersOf(written), Address::headersOf(address));
    EXPECT_EQ(Address::bare(written), Address::bare(address));
  }
  EXPECT_EQ(Address::bare(cases[0].first), "http://h/1.ts");
  EXPECT_EQ(Address::bare(cases[3].first), cases[3].first);
  // The headers given replace those in the address, and of two names that differ only in case the
  // later one wins.
  EXPECT_EQ(Address::withHeaders("http://h/1|Cookie=a", {{"Origin", "x"}, {"origin", "b c"}}),
            "http://h/1|origin=b%20c");
}

TEST(Files, AtomicWriteReplacesAndLeavesNothingBeside) {
  const QString path = Paths::data("new/key");
  EXPECT_EQ(Files::read(path).failure().kind, Failure::NotFound);
  ASSERT_TRUE(Files::writeAtomic(path, "old", Files::Access::OwnerOnly));
  EXPECT_FALSE(QFile::permissions(path) & (QFile::ReadGroup | QFile::ReadOther));
  ASSERT_TRUE(Files::writeAtomic(path, "new"));
  EXPECT_EQ(*Files::read(path), "new");
  // The target is a folder by now, so it can't be replaced by a file.
  EXPECT_EQ(Files::writeAtomic(Paths::data("new"), "a folder").failure().kind, Failure::Storage);
  EXPECT_EQ(QDir(Paths::data("new")).entryList(QDir::Files), QStringList{"key"});
}
