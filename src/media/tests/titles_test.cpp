/*
 * Feeds names as providers write them to the functions that clean, date, number, key and classify
 * them, and compares the exact results. Most tests are tables: expectAll runs one function over
 * pairs of input and expected value. A function that takes more arguments or returns a struct is
 * wrapped in a lambda that flattens its result to one value. Rows that must change stand beside
 * near misses that must not, and the two together mark the border of a rule. The tests share no
 * fixture, so a row can be added to one without touching the others.
 */
#include "base/pattern.h"
#include "media/adult_names.h"
#include "media/age_rating.h"
#include "media/catalog_keys.h"
#include "media/channel_country.h"
#include "media/episode_name.h"
#include "media/episode_number.h"
#include "media/genre_words.h"
#include "media/html_entities.h"
#include "media/plain_words.h"
#include "media/quality.h"
#include "media/title_text.h"
#include "support/testing.h"

namespace {

/// Each row is an input and what the function must make of it.
template <class Expected = QString, class Function>
void expectAll(Function function, std::initializer_list<std::pair<QString, Expected>> rows) {
  // A failed EXPECT_EQ does not end the loop, so one run reports each bad row with its input.
  // Expected cannot be deduced from nested braces, which is why tables of bool or int name it in
  // the call.
  for (const auto& [input, expected] : rows) EXPECT_EQ(function(input), expected) << input;
}

// Only the name is set and the other fields keep their defaults, so lists built here can be
// compared as a whole.
QList<MediaItem> named(const QStringList& names) {
  QList<MediaItem> items;
  for (const QString& name : names) items << MediaItem{.name = name};
  return items;
}

TEST(Titles, AreCleaned) {
  // A short word counts as a tag only with a separator behind it: "IN - RRR" loses its IN, "IN
  // BRUGES" does not. A bracketed year goes while a bare one stays, as in "Le Parrain 1972".
  // Something must remain, so "FHD" alone is kept and "4K HDR" becomes "HDR". Box-drawing bars
  // work like plain ones, and raised letters like "ᴴᴰ" are read as marks, yet the raised 3 of
  // "Alien³" is kept as written.
  expectAll(Quality::cleanTitle, {{"FR| 12 | Le Parrain (1972) FHD", "Le Parrain"},
                                  {"|FR| Le Parrain - 1972", "Le Parrain 1972"},
                                  {"[VF] Inception 2010 MULTI 1080p", "Inception 2010"},
                                  {"It Follows", "It Follows"},
                                  {"EN - Be Cool (2005)", "Be Cool"},
                                  {"fr | The French Connection FRENCH", "The French Connection"},
                                  {"[en] French Kiss - Multi 4K", "French Kiss"},
                                  {"Multi | US FR Up", "Up"},
                                  {"FR - IT (2017) HD", "IT"},
                                  {"PT| It - A Coisa", "It A Coisa"},
                                  {"IN| 3 Idiots", "3 Idiots"},
                                  {"IN - RRR", "RRR"},
                                  {"IN BRUGES", "IN BRUGES"},
                                  {"Miś (1980) PL 4K", "Miś"},
                                  {"Alien 3", "Alien 3"},
                                  {"4K HDR", "HDR"},
                                  {"FHD", "FHD"},
                                  {"┃FR┃ Love Actually", "Love Actually"},
                                  {"┃FR┃ 12 ┃ Up │ 4K", "Up"},
                                  {"║EN║1941 (1979) HDCAM", "1941"},
                                  {"★ FR ➤ Upᴴᴰ Ⓢ", "Up"},
                                  {"Alien³ ¹⁰⁸⁰ᵖ", "Alien³"},
                                  {"Up (2009) SUB ITA H.265", "Up"},
                                  {"IT - Es (2017)", "Es"},
                                  {"I ♥ Lucky☆Star", "I ♥ Lucky☆Star"},
                                  {"🇫🇷 ⚡️FR⚡️ Up", "Up"},
                                  {"\u200f|AR| الممر", "الممر"},
                                  {"Death Race 2000. HDTS-WEB-DL FRENCH", "Death Race 2000"},
                                  {"Lupin S01 FHD", "Lupin"},
                                  {"The Cam", "The Cam"},
                                  {"HDCAM", "HDCAM"},
                                  {".: Matrix :.", "Matrix"}});
  // Sellers elsewhere
  expectAll(Quality::cleanTitle, {{"EXYU| Heat", "Heat"},
                                  {"|LTV| Heat", "Heat"},
                                  {"HI - Heat", "Heat"},
                                  {"HR: Heat", "Heat"},
                                  {"DE • Heat", "Heat"},
                                  {"4K-NF - Heat", "Heat"},
                                  {"D+ - Heat", "Heat"},
                                  {"MULTI-SUBS - Heat", "Heat"},
                                  {"Heat S01 FR", "Heat"},
                                  {"The.Heat.2013.MULTI.1080p.WEB-DL.x264-GRP", "The Heat"},
                                  {"FR - Blade.Runner.2049.2017.1080p", "Blade Runner 2049"},
                                  {"S.W.A.T._2003_FRENCH", "S.W.A.T"}});
  // Words of the title that look like marks
  for (const QString title : {"US Marshals",
                              "IT Chapter Two",
                              "PT 109",
                              "IT FOLLOWS",
                              "THE FRENCH CONNECTION",
                              "DE BATTRE MON COEUR",
                              "Dracula 2000",
                              "Open Season 2",
                              "[REC] 2",
                              "(500) Days of Summer",
                              "(T)Raumschiff Surprise",
                              "WALL-E",
                              "AVP: Alien vs Predator",
                              "XXX: The Return",
                              "Love Island UK",
                              "House MD",
                              "BR Fernsehen",
                              "SL Benfica",
                              "BE MAD",
                              "FA Cup",
                              "FRENCH CONNECTION II"})
    EXPECT_EQ(normTitle(Quality::cleanTitle("|EN| " + title + " 4K")), normTitle(title));
  // Spaces around the tag and its case do not matter, but one word that is no tag makes the answer
  // false.
  expectAll<bool>(Quality::isTagOnly, {{" vostfr ", true}, {"VF Film", false}});
}

TEST(Names, LoseTheirEntities) {
  // Text that was encoded twice is decoded twice: "&amp;#39;" becomes "&#39;" and then an
  // apostrophe. Codes 128 to 159 follow Windows-1252, as in HTML, so 150 gives a dash, and a coded
  // line break becomes a space. Unknown names, zero, a surrogate and a number beyond Unicode stay
  // as they are written.
  expectAll(withoutEntities,
            {{"L&#x27;&Eacute;quipe &amp; Co", "L'Équipe & Co"},
             {"Tom&amp;#39;s &#128512;", "Tom's 😀"},
             {"&bdquo;Tatort&ldquo; &#150; L&#x92;été&#10;live", "„Tatort“ – L’été live"},
             {"R&B; AT&T &#0; &#xD800; &#9999999; &qacute;",
              "R&B; AT&T &#0; &#xD800; &#9999999; &qacute;"},
             {"Q&amp;Ab; x", "Q&Ab; x"}});
}

TEST(Titles, LoseOnlyAConfirmedYear) {
  // A year counts when it is in brackets or set off behind a title. In "FR - 2012" only a tag
  // stands before it, so 2012 is the title itself. Of the two years in "2012.2009.1080p" the last
  // one counts, and 2099 is too far ahead.
  expectAll(Quality::markedYear, {{"FR| 12 | Le Parrain (1972) FHD", "1972"},
                                  {"|FR| Le Parrain - 1972", "1972"},
                                  {"Inception 2010", ""},
                                  {"FR - 2012", ""},
                                  {"SE - 1917", ""},
                                  {"|MULTI| 2012", ""},
                                  {"2012.2009.1080p", "2009"},
                                  {"┃FR┃ 1941", ""},
                                  {"Soon (2099)", ""}});
  // The columns are the title, the year told by the provider, the lenient flag and the result. A
  // bare year falls only if the told year equals it, unless lenient is set, which drops it when no
  // year is told. A told year that differs keeps it even then: "Lost - 2004" with 2010 gives "Lost
  // 2004". "X 1999" stays because a single letter would be left.
  const std::tuple<QString, QString, bool, QString> rows[] = {
      {"Les Misérables - 2012", "", false, "Les Misérables"},
      {"Inception 2010", "", false, "Inception 2010"},
      {"Inception 2010", "2010", false, "Inception"},
      {"X 1999", "1999", false, "X 1999"},
      {"Soon 2099", "2099", false, "Soon 2099"},
      {"Dracula 2000 (2000)", "2000", false, "Dracula 2000"},
      {"Lost 2004", "", true, "Lost"},
      {"Lost - 2004", "2010", true, "Lost 2004"}};
  for (const auto& [title, year, lenient, shown] : rows)
    EXPECT_EQ(Quality::displayTitle(title, year, lenient), shown);
}

TEST(Titles, HaveTheYearThatTheProviderTells) {
  // A bare number at the end is no proof of a year, so the first row yields nothing, and in the
  // second the date field gives 1975. In the last row the empty year field is passed over and the
  // raw name, not the item's name, supplies 1979.
  const std::tuple<QString, Json, QString> rows[] = {
      {"Death Race 2000", {}, ""},
      {"Death Race 2000", {{"releasedate", "1975-04-27"}}, "1975"},
      {"┃EN┃ 1941 (1979)", {}, "1979"},
      {"1941", {{"year", ""}, {"name", "1941 [1979]"}}, "1979"}};
  for (const auto& [name, raw, year] : rows)
    EXPECT_EQ(Quality::yearOf({.name = name, .raw = raw}), year) << name;
}

TEST(Titles, KeepAYearOfTheirOwnOnTheCard) {
  // Both cards have the same name and year and differ only in the raw name. Where that has
  // "(2000)" apart, the other 2000 belongs to the title; where it has not, 2000 is the release
  // year and goes.
  for (const auto& [written, shown] :
       {std::pair{"Dracula 2000 (2000)", "Dracula 2000"}, {"Dracula 2000", "Dracula"}}) {
    const MediaItem card{.name = "Dracula 2000", .raw = Json{{"name", written}, {"year", "2000"}}};
    // The item's own method and the function in Quality have to agree.
    EXPECT_EQ(card.cardTitle(), shown);
    EXPECT_EQ(Quality::displayTitle(card), shown);
  }
}

TEST(Titles, TellEpisodesApart) {
  // Joins the three fields as tag|marks|numbers, so an empty field still shows as its bar.
  const auto described = [](const QString& title) {
    const EpisodeTag found = Quality::episodeTag(title);
    return QStringList{found.tag, found.marks, found.seq.join(u',')}.join(u'|');
  };
  // The tag has the date in one form, year first and padded with zeros, while the marks keep it as
  // written. Bracketed numbers behind the title become a sequence without leading zeros, so "(007)
  // [2]" gives 7,2. The five digits of "(12345)" make a tag instead, while 720, a year and a
  // number in front of the title give nothing.
  expectAll(described, {{"Le Journal 12/03/2024", "2024-03-12|12/03/2024|"},
                        {"Match 2024-3-5 (Vert.)", "2024-03-05 v|2024-3-5 (Vert.)|"},
                        {"Film (007) [2]", "||7,2"},
                        {"Film (720) (1999)", "||"},
                        {"Doc (12345)", "n12345|(12345)|"},
                        {"(12) Film", "||"}});
}

TEST(Titles, TellTheirLanguage) {
  // A tag in front outranks a word in the title: "EN| FRENCH Kiss" is VO although "FRENCH Kiss"
  // alone is VF. MULTI outranks VOSTFR. Before a bar a small "de" is enough, but "It - Film" is
  // read as a title. HD and NF are tags that tell no language.
  expectAll(Quality::languageOf, {{"MULTI VOSTFR Film", "MULTI"},
                                  {"Film vostfr", "VOSTFR"},
                                  {"Film VFQ", "VF"},
                                  {"FRENCH Kiss", "VF"},
                                  {"EN| FRENCH Kiss", "VO"},
                                  {"THE FRENCH CONNECTION", ""},
                                  {"The French Connection", ""},
                                  {"HD| Film", ""},
                                  {"de| Film", "DE"},
                                  {"┃FR┃ Film", "VF"},
                                  {"FR - Film", "VF"},
                                  {"GER: Film", "DE"},
                                  {"[fr] Film (french fries)", "VF"},
                                  {"NF| Film", ""},
                                  {"AR-SUBS - Film", "VO"},
                                  {"Film SUB FR", "VOSTFR"},
                                  {"Film (2019) [CZE]", "CZ"},
                                  {"It - Film", ""}});
  // MULTI comes first and takes the place of VF and VO. Empty and repeated entries go, and AR ends
  // up before DE although it was given after it.
  EXPECT_EQ(TitleText::orderedLanguages({"VF", "MULTI", "VO", "DE", "AR", "", "DE"}),
            (QStringList{"MULTI", "AR", "DE"}));
}

TEST(Titles, CountEpisodesInManyWays) {
  // Keeps the text before the mark and writes season and episode behind it, so a row checks where
  // the mark starts as well as its numbers. A title without a mark comes back unchanged.
  const auto place = [](const QString& title) {
    const auto mark = EpisodeMark::in(title);
    return mark ? title.first(mark->start) + mark->number.label(u"|%1|%2"_qs) : title;
  };
  // The numbers may stand before or behind their words, and the title can end in a number of its
  // own. In "Ranczo 2 Sezon 1 Odcinek 3" the 2 stays in the title because the season word has its
  // number behind it. In "Кухня 1 сезон 2 серия 2012" the numbers come first, so 2012 is not the
  // episode.
  expectAll(place, {{"Dark S01E02", "Dark |1|2"},
                    {"Dark S1 Ep2", "Dark |1|2"},
                    {"Dark S01 - E02 - Lies", "Dark |1|2"},
                    {"Dark S1.E2", "Dark |1|2"},
                    {"Dark S01 EP. 02", "Dark |1|2"},
                    {"Dark S01, Episode 2", "Dark |1|2"},
                    {"Dark Season 1 Episode 2", "Dark |1|2"},
                    {"Dark - Saison 1 - Épisode 2", "Dark - |1|2"},
                    {"Dark Staffel 1 Folge 2", "Dark |1|2"},
                    {"Dark Temporada 1 Capítulo 2", "Dark |1|2"},
                    {"Dark Stagione 1 Episodio 2", "Dark |1|2"},
                    {"Dark Seizoen 1 Aflevering 2", "Dark |1|2"},
                    {"Dark T1 E2", "Dark |1|2"},
                    {"Dark.1x02", "Dark.|1|2"},
                    {"Naruto 1x102", "Naruto |1|102"},
                    {"Broen Sæson 1 Afsnit 2", "Broen |1|2"},
                    {"Bron SÄSONG 1 AVSNITT 2", "Bron |1|2"},
                    {"Çukur 1. Sezon 2. Bölüm 720p", "Çukur |1|2"},
                    {"ÇUKUR SEZON 1 BÖLÜM 2", "ÇUKUR |1|2"},
                    {"Ranczo S01 odc. 2", "Ranczo |1|2"},
                    {"Ranczo - Sezon 1, Odcinek 2", "Ranczo - |1|2"},
                    {"Ranczo 2 Sezon 1 Odcinek 3", "Ranczo 2 |1|3"},
                    {"Las Fierbinți Sezonul 1 Episodul 2", "Las Fierbinți |1|2"},
                    {"Most 1. série 2. díl", "Most |1|2"},
                    {"A mi kis falunk 1. évad 2. rész", "A mi kis falunk |1|2"},
                    {"Кухня 2 Сезон 1 Серия 2", "Кухня 2 |1|2"},
                    {"Кухня 1 сезон 2 серия 2012", "Кухня |1|2"},
                    {"Слуга народу Сезон 1 Серія 2", "Слуга народу |1|2"},
                    {"Το Νησί ΚΥΚΛΟΣ 1 ΕΠΕΙΣΟΔΙΟ 2", "Το Νησί |1|2"},
                    {"باب الحارة الموسم 1 الحلقة 2", "باب الحارة |1|2"}});
  // Near misses: an episode without a season, a season without an episode, or numbers that only
  // resemble a pair, such as "4x4". Since place returns its input when it finds nothing, equality
  // proves that no mark was found.
  for (const QString film :
       {"Star Wars Episode 4", "Ocean's 12 e 13", "Apollo 13", "T2 Trainspotting", "Terminator 2",
        "Open Season 2", "Se7en", "4x4", "Dune 2 1080p", "Catch S 22", "Chapter 2", "1941",
        "Zorro 2", "Мастер и Маргарита 2", "Sezon 2"})
    EXPECT_EQ(place(film), film);
}

TEST(Titles, OfAnEpisodeCountBehindTheirSeries) {
  // The mark behind the dash wins over the one in the series name, so the first row gives S1E2 and
  // not S2E3. Only when nothing is found there does the part before the dash count, as in the last
  // row.
  expectAll(
      [](const QString& title) {
        // Without a mark the label of a default number is compared, so a miss fails its row
        // instead of reading an empty optional.
        return EpisodeNumber::in(title).value_or(EpisodeNumber()).label();
      },
      {{"Fallout S02E03 — S1E2 · The Target", "S1E2"},
       {"Fallout — The Target S2E3", "S2E3"},
       {"Fallout S2E3 — The Target", "S2E3"}});
}

TEST(Names, OfEpisodesLoseTheirSeries) {
  const auto nameOf = [](const QString& title) { return episodeName(title, "Dark (S01)", 2); };
  // The series is known here as "Dark (S01)", yet it is also recognised without the season or with
  // a language tag. If nothing remains, the name is empty. "Darker" only begins with the same
  // letters, so the whole title is kept.
  expectAll(nameOf, {{"Dark S01 FR - S01E02 - Lies", "Lies"},
                     {"Dark - S01E02 - Lies", "Lies"},
                     {"|FR| Dark S01 S01E02", ""},
                     {"Darker - S01E02 - Lies", "Darker - S01E02 - Lies"}});
}

TEST(Titles, TellTheirQuality) {
  // The mark must be a word of its own: "HDTV" ranks 0 although it contains HD. Small and raised
  // letters count like capitals.
  expectAll<int>(Quality::qRank,
                 {{"Film 4K", 4}, {"FILM 1080I", 3}, {"Film ⁴ᴷ", 4}, {"a sd", 1}, {"HDTV", 0}});
  // The parts come out in a fixed order, resolution, codec and language, whatever their order in
  // the name, and "UHD 4K" is told once. A name without such marks is its own label, and an empty
  // one becomes "Source".
  expectAll(Quality::label, {{"Film MULTI HEVC 1080p", "1080p · HEVC · MULTI"},
                             {"Film ᴴᴰ ᴹᵁᴸᵀᴵ", "HD · MULTI"},
                             {"Film hd ready", "HD"},
                             {"Film UHD 4K", "4K"},
                             {"FR Film", "Film"},
                             {"FR| Film", "FR| Film"},
                             {"FR - Film", "FR - Film"},
                             {"", "Source"}});
  // The 4K entry is dropped and the rest sorted from best to worst; the two HD entries rank the
  // same and keep their order.
  EXPECT_EQ(Quality::belowUhd(named({"a HD", "b 4K", "c FHD", "d HD"})),
            named({"c FHD", "a HD", "d HD"}));
  // With no 4K to leave out, or nothing left once it is gone, there is no result.
  EXPECT_FALSE(Quality::belowUhd(named({"a FHD", "b HD"})));
  EXPECT_FALSE(Quality::belowUhd(named({"a 4K"})));
}

TEST(Keys, NormaliseTitles) {
  // An article goes only as a whole word, so "Les Misérables" loses it and "Lesx" does not. Spaces
  // and punctuation go as well, which leaves "?!" empty. Accents fall in Latin, Greek and
  // Cyrillic, but the vowel signs of Hindi stay, since without them different words would look
  // alike.
  expectAll(normTitle, {{"The Matrix", "matrix"},
                        {"Les Misérables", "miserables"},
                        {"Las Vegas", "vegas"},
                        {"Élite", "ite"},
                        {"Elf", "elf"},
                        {"Lesx", "lesx"},
                        {"Ñandú", "nandu"},
                        {"L'Été", "lete"},
                        {"Kış Uykusu", "kisuykusu"},
                        {"Œdipe", "oedipe"},
                        {"Der große Ænigma", "dergrosseaenigma"},
                        {"Στέλλα", "στελλα"},
                        {"Ёлки 2", "елки2"},
                        {"हिन्दी", "हिन्दी"},
                        {"?!", ""}});
  // The inputs are already in lower case. The key ends before the last number, Roman ones
  // included, or before a colon: "2 fast 2 furious" gives "2 fast". A title that is nothing but a
  // number, like "300", is kept.
  expectAll(sagaKey, {{"harry potter 2 (2002) fhd", "harry potter"},
                      {"star wars: episode iv", "star wars"},
                      {"kill bill vol 2", "kill bill"},
                      {"rocky iii", "rocky"},
                      {"2 fast 2 furious", "2 fast"},
                      {"300", "300"},
                      {"les 3 frères 2", "les 3 frères"},
                      {"le film épisode 2", "le film épisode"}});
}

TEST(Keys, ReadDates) {
  // The columns are name, fields, ts, yr and rd. In the first row yr comes from the name and rd
  // from the date field. In the second, month 00 is raised to 01 and day 45 lowered to 31, giving
  // 20100131, and ts is the digits of the date strung together. Twenty digits are cut to sixteen.
  // A year without a date gives rd = 1920 × 10000 = 19200000.
  const std::tuple<QString, const char*, qint64, int, int> rows[] = {
      {"Dune (2021)", R"({"releasedate":"1984-01-02","added":1700000000})", 1700000000, 2021,
       19840102},
      {"Dune", R"({"releaseDate":"2010-00-45","added":"2023-11-14 10:00"})", 202311141000, 2010,
       20100131},
      {"1920x1080", R"({"added":"12345678901234567890"})", 1234567890123456, 1920, 19200000},
      {"Lupin", R"({"added":null,"last_modified":"1700000000"})", 1700000000, 0, 0},
      {"Soon 2099", "{}", 0, 0, 0}};
  for (const auto& [name, raw, ts, yr, rd] : rows) {
    const ItemKeys keys = itemKeys(name, {}, Json::parse(raw), {});
    EXPECT_EQ(std::tie(keys.ts, keys.yr, keys.rd), std::tie(ts, yr, rd)) << name;
  }
}

TEST(Keys, RecogniseAdultContent) {
  expectAll<bool>(
      nameLooksAdult,
      {{"xxx tape", true}, {"Film ADULTE", true}, {"sussex", false}, {"film 18+", true}});
  // The list is split at comma and space, so a name in it must not contain that pair; bars are
  // part of the names. Bold, small-capital and keycap characters and Arabic digits have to be read
  // like plain ones.
  const QString adult =
      u"Adultes, ÉROTIQUE, Top 18, VOD | XXX, X-Rated, Films X, Sex, 18+ | Nacht, 🔞 VIP, "
      u"┃FR┃ 𝗔𝗱𝘂𝗹𝘁𝗲𝘀 ✨, ᴀᴅᴜʟᴛꜱ, 1️⃣8️⃣, Erwachsene, FÜR ERWACHSENE, Volwassenen, Para Adultos, "
      u"Per adulti, Vietato ai minori, Dla dorosłych, Yetişkin, YETİŞKİN, للكبار, للكبار فقط, +١٨, "
      u"Взрослые, Для взрослых, Эротика, Для дорослих, Για ενήλικες, ΕΝΗΛΙΚΕΣ, Pentru adulți, "
      u"За възрастни, Za odrasle, За одрасле, Për të rritur, Felnőtt, Pro dospělé, Pre dospelých, "
      u"Vuxna, Voksne, Aikuisviihde, למבוגרים, بزرگسالان, वयस्क, 成人, ผู้ใหญ่, Adult Swim"_qs;
  for (const QString& name : adult.split(", ")) EXPECT_TRUE(isAdultCategory(name)) << name;
  // These contain a listed word or number inside another, as in "Sussex" or "Canal 180", or
  // resemble one. Cartoons for adults are innocent as well, although "Для взрослых" alone is not.
  const QString innocent =
      u"2018, Sussex, Essex, Middlesex TV, La Sexta, Sexteto, X-Men, Films X-Men, Malcolm X, "
      u"Milford, Nudeln & Pasta, Erwachsenenbildung, Kinder, Взлёт, كبار النجوم, Canal 180, "
      u"Eros Now, Hot New Movies, Grown-ish, Jeunesse, ❤️, Мультфильмы для взрослых, "
      u"Animacje dla dorosłych"_qs;
  for (const QString& name : innocent.split(", ")) EXPECT_FALSE(isAdultCategory(name)) << name;
}

TEST(Names, AreTheSameHoweverTheyAreWritten) {
  // A flag is turned into the letters of its country, and a name made of ornaments alone leaves
  // nothing.
  expectAll(plainWords, {{"┃FR┃ ÉROTIQUE ✨ 4ᴷ", "fr erotique 4k"},
                         {"Łódź & Straße", "lodz strasse"},
                         {"Œuvre №٣", "oeuvre no3"},
                         {"🇫🇷Sexy", "fr sexy"},
                         {"❤️", ""}});
  EXPECT_EQ(nameKey("Drama"), nameKey("★ D R A M A ★"));
  // Both names have no plain words at all, so the key must fall back on something else or all such
  // names would fall together.
  EXPECT_NE(nameKey("❤️"), nameKey("✨"));
  EXPECT_NE(nameKey("🇫🇷 Sport"), nameKey("🇬🇧 Sport"));
  // These two flags begin with the same black flag and differ only in the invisible characters
  // behind it, so dropping those would merge the names.
  EXPECT_NE(nameKey("🏴󠁧󠁢󠁥󠁮󠁧󠁿 Sport"),
            nameKey("🏴󠁧󠁢󠁳󠁣󠁴󠁿 Sport"));
  EXPECT_NE(nameKey("Canal+"), nameKey("Canal"));
  EXPECT_NE(nameKey("हिंदी"), nameKey("हद"));
}

TEST(Genres, AreToldByCategoriesInEveryLanguage) {
  using enum FilmGenre;
  const std::pair<FilmGenre, QString> rows[] = {
      {Comedy,
       "FR | COMÉDIES, Comedy, ES | Comedia, DE ★ KOMÖDIE, IT | Commedie, Comédia, Komedie"},
      {Action, "Films d'action, ACCIÓN, Actionfilme, Azione, AÇÃO, Actiefilms"},
      {Horror, "Épouvante, Horror, Terror, CINE DE MIEDO, Horrorfilme, Orrore, Griezelfilms, "
               "Skräckfilmer, Фільми жахів, افلام رعب, TERREUR, PEUR, SCARY, TERRORE, BRIVIDI"},
      {Thriller, "SUSPENSE, Intriga, Spannung, Trileri, Gerilim, Триллеры, افلام الإثارة"},
      {Family, "FAMILLE, Familienfilme, Film per famiglie, Za djecu, Barnprogram, Családi filmek, "
               "CHILDREN, KID'S"},
      {Crime, "Policier, True Crime, Policíaco, KRIMI, Gialli, Policial, Misdaad"},
      {ScienceFiction,
       "SF, Sci-Fi, Ciencia ficción, Science-Fiction, Fantascienza, Ficção científica"},
      {Romance, "Romantique, Romance, Románticas, Liebesfilme, Romantici, Romântico, Liefde"},
      {Animation,
       "Dessins animés, Cartoons, Animación, Zeichentrick, Animazione, Animação, Tekenfilms, "
       "DIBUJOS, Películas animadas, Tecknade filmer, رسوم متحركة"},
      {Documentary, "Documentaires, Documentales, Dokumentationen, Documentari"}};
  // Compares the whole set of genres, so a name that wrongly gains a second genre fails as well.
  for (const auto& [genre, names] : rows)
    for (const QString& name : names.split(", ")) EXPECT_EQ(genresNamedIn(name), genre) << name;
  EXPECT_EQ(genresNamedIn("IT | THRILLER E GIALLI"), Thriller | Crime);
  // "Beliebte" contains "lieb", as "Liebesfilme" does, and still must not count as Romance.
  for (const QString name : {"Netflix", "4K UHD", "Beliebte Filme", "Nouveautés 2026"})
    EXPECT_FALSE(genresNamedIn(name)) << name;
}

TEST(AgeRating, ReadsCertifications) {
  // label hands over two texts and lets the caller choose; this one takes the second, the English
  // one.
  const auto inEnglish = [](const QString& certification) {
    return AgeRating::label(certification, [](auto, auto english) { return QString(english); });
  };
  // Letters, prefixes and a leading minus all lead to an age. What cannot be read as one is
  // returned trimmed, so " NR " gives "NR" and 99 is not taken for an age.
  expectAll(inEnglish, {{" pg-13 ", "13+"},
                        {"tv-ma", "18+"},
                        {"FSK 16", "16+"},
                        {"-12", "12+"},
                        {"Rated 99", "Rated 99"},
                        {" NR ", "NR"},
                        {"Tous publics", "All ages"}});
  // The limit is 12 and is itself allowed: 13 is blocked, 12 is not. A missing certification
  // blocks nothing.
  expectAll<bool>(
      [](const QString& certification) { return AgeRating::blocked(certification, 12); },
      {{"PG-13", true}, {"PG", false}, {"12", false}, {"", false}});
  // A limit of 0 means no limit, even for X.
  EXPECT_FALSE(AgeRating::blocked("X", 0));
}

TEST(ChannelCountry, ReadsTags) {
  // Spellings of one country lead to one code: ITA gives IT, and GB gives UK. The unknown "XYZ|"
  // is kept as a code, while VIP and CNN with a space before the bar are not. A tag needs a name
  // behind it, so "FR|" alone gives nothing.
  expectAll(ChannelCountry::of, {{"fr| Arte", "FR"},
                                 {"[UK] BBC One", "UK"},
                                 {"ITA: Rai 1", "IT"},
                                 {"GB - Sky News", "UK"},
                                 {"XYZ| Channel", "XYZ"},
                                 {"VIP | Sports", ""},
                                 {"FR|", ""},
                                 {"CNN | HD", ""},
                                 {"ZDF Ⓖ FHD", ""},
                                 {"RU| Первый", "RU"},
                                 {"┃FR┃ Arte", "FR"},
                                 {"FR ➤ Arte", "FR"},
                                 {"🇫🇷 FR: Arte", "FR"},
                                 {"France 2", ""}});
  // The country goes together with its separator, but "Canal+" is no country, so there only the
  // bar disappears.
  expectAll(ChannelCountry::bareName, {{"FR| M6 (backup) FHD 50fps", "M6"},
                                       {"┃FR┃ M6┃HD", "M6"},
                                       {"FR ➤ M6 ʰᵉᵛᶜ ⁶⁰ᶠᵖˢ ◉", "M6"},
                                       {"Canal+ | Sport", "Canal+ Sport"}});
  // Ornaments must surround the text; a single # in front is part of a name.
  expectAll<bool>(ChannelCountry::isHeading,
                  {{"##### SPORT #####", true}, {" ━━━ FR ━━━", true}, {"#1 Hits", false}});
  // The highest count comes first, equal counts are in alphabetical order, and channels without a
  // country are left out.
  EXPECT_EQ(ChannelCountry::tally({"FR", "DE", "FR", "", "AR"}),
            (QList<ChannelCountry::Count>{{"FR", 2}, {"AR", 1}, {"DE", 1}}));
  // The flag chooses between the French name and the English one.
  EXPECT_EQ(ChannelCountry::label("DE", true), "Allemagne (DE)");
  // The function is applied to the name before the code is added in brackets.
  EXPECT_EQ(ChannelCountry::label("DE", false, [](auto name) { return name.toUpper(); }),
            "GERMANY (DE)");
  // Without a known name the code stands alone, not repeated in brackets.
  EXPECT_EQ(ChannelCountry::label("XYZ", false), "XYZ");
}

} // namespace
