#include "catalog/catalog_index.h"
#include "catalog/database/sqlite.h"
#include "stored_catalog.h"
#include "ui/texts/i18n.h"
#include "ui/texts/languages.h"

#include <QFileInfo>

namespace {

QList<Listed> numbered(const QString& name, int count) {
  QList<Listed> list;
  while (list.size() < count) list << Listed{name + QChar(u'a' + int(list.size()))};
  return list;
}

void forgetVersionIndex() {
  Sqlite(CatalogDb::pathOf(sourceId), Sqlite::Mode::ReadWrite).runScript("DELETE FROM item_ver");
}

TEST(CatalogPage, FiltersAndOrders) {
  storeList({{"Dune (2021)", "sf", 8},
             {"Dune (2021) 4K", "uhd"},
             {"Été (1999)", "drama", 3.6},
             {"Alien", ""},
             {"Bodies (2010)", "x", 9}},
            {{"x", "Adultes"}});
  const std::pair<PageQuery, QString> rows[] = {
      {{}, "Bodies, Alien, Été, Dune"},
      {{.limit = 2, .offset = 1}, "Alien, Été"},
      {{.sort = CatalogOrder::OldestAdded}, "Dune, Été, Alien, Bodies"},
      {{.sort = CatalogOrder::Year}, "Dune, Bodies, Été, Alien"},
      {{.sort = CatalogOrder::ReleaseDate}, "Dune, Bodies, Été, Alien"},
      {{.sort = CatalogOrder::Rating}, "Bodies, Dune, Été, Alien"},
      {{.sort = CatalogOrder::Title}, "Alien, Bodies, Dune, Été"},
      {{.catId = "uhd"}, "Dune"},
      {{.catId = ""}, "Alien"},
      {{.minYear = 2000}, "Bodies, Dune"},
      {{.minRating = 7}, "Bodies, Été, Dune"},
      {{.minRating = 8}, "Bodies, Dune"},
      {{.query = "É%T"}, "Été"},
      {{.limit = 2, .query = "e", .sort = CatalogOrder::Likeness}, "Été, Bodies"},
      {{.query = "' OR 1=1 --"}, ""}};
  for (auto [query, titles] : rows) {
    query.excludeAdult = false;
    EXPECT_EQ(pageTitles(query), titles);
  }
  EXPECT_EQ(pageTitles({}, films, hiding({"sf", "drama"})), "Alien, Dune");
  EXPECT_EQ(pageTitles({}, films, hiding({"sf", "uhd"})), "Alien, Été");
  EXPECT_EQ(pageTitles({.catId = "drama"}, films, hiding({"drama"})), "Été");
  EXPECT_EQ(*wait(CatalogDb::count(sourceId, films, hiding({"sf", "uhd"}), {})), 2);
  EXPECT_EQ(*wait(CatalogDb::counts(sourceId, films)),
            (QHash<QString, int>{{"sf", 1}, {"uhd", 1}, {"drama", 1}, {"", 1}, {"x", 1}}));

  forgetVersionIndex();
  EXPECT_EQ(pageTitles({.catId = "sf"}), "Dune");
  EXPECT_EQ(pageTitles({}, films, hiding({"sf"})), "Alien, Été");
  EXPECT_FALSE(wait(CatalogDb::counts(sourceId, films))->contains("uhd"));
}

TEST(CatalogPage, AddsSimilarTitlesToAShortFirstPage) {
  storeList(numbered("Star Wars ", 4) + numbered("Moon ", 5) +
            QList<Listed>{{"Warm Stars"},
                          {"Custard Aware"},
                          {"Moo"},
                          {"Legendary X-Men"},
                          {"Tom & Jerry"},
                          {"Lady in the Water"}});
  const std::pair<PageQuery, QString> rows[] = {
      {{.query = "star wars"}, "Star Wars d, Star Wars c, Star Wars b, Star Wars a, Warm Stars"},
      {{.limit = 2, .query = "star wars"}, "Star Wars d, Star Wars c"},
      {{.offset = 3, .query = "star wars"}, "Star Wars a"},
      {{.query = "moon"}, "Moon e, Moon d, Moon c, Moon b, Moon a"},
      {{.query = "xmen legends"}, "Legendary X Men"},
      {{.query = "tom and jerry"}, "Tom & Jerry"},
      {{.query = "lady water"}, "Lady in the Water"},
      {{.query = "the zz"}, ""}};
  for (const auto& [query, titles] : rows) EXPECT_EQ(pageTitles(query), titles);
}

TEST(CatalogPage, FindsATitleHoweverItsLettersAreTyped) {
  storeList({{"Un cœur en hiver"},
             {"Œdipe roi"},
             {"Der große Diktator"},
             {"Στέλλα"},
             {"Ёлки"},
             {"Mắt biếc"},
             {"L’été meurtrier"}});
  const std::pair<QString, QString> rows[] = {{"coeur", "Un cœur en hiver"},
                                              {"CŒUR", "Un cœur en hiver"},
                                              {"oedipe", "Œdipe roi"},
                                              {"grosse", "Der große Diktator"},
                                              {"στελλα", "Στέλλα"},
                                              {"ΣΤΈΛΛΑ", "Στέλλα"},
                                              {"елки", "Ёлки"},
                                              {"mat biec", "Mắt biếc"},
                                              {"l'ete", "L’été meurtrier"},
                                              {"roi oedipe", "Œdipe roi"}};
  for (const auto& [typed, title] : rows) EXPECT_EQ(pageTitles({.query = typed}), title) << typed;
  for (const QString title : {"Oedipe roi", "ΣΤΕΛΛΑ", "Елки"})
    EXPECT_TRUE(*wait(CatalogDb::findByClean(sourceId, anybody, title))) << title;
}

TEST(CatalogRows, AreCurated) {
  storeList({{"Rocky II (1979)", "a", 7},
             {"Rocky (1976)", "a", 9.9},
             {"Up 2", "a"},
             {"Up", "a"},
             {"Rocky 3", "hidden", 8},
             {"Rocky 4", "x"},
             {"Porn (2020)", "a", 9}},
            {{"x", "XXX"}});
  const CuratedRows rows = *wait(CatalogDb::curated(sourceId, films, hiding({"hidden"}), 3));
  EXPECT_EQ(titlesOf(rows.top), "Rocky, Rocky II");
  EXPECT_EQ(titlesOf(rows.latest), "Up, Up 2, Rocky");
  EXPECT_EQ(titlesOf(rows.cinema), "Rocky II, Rocky");
  ASSERT_EQ(rows.sagas.size(), 1);
  EXPECT_EQ(rows.sagas[0].title, "Rocky");
  EXPECT_EQ(rows.sagas[0].count, 2);
  EXPECT_EQ(titlesOf(rows.sagas[0].cards), "Rocky, Rocky II");
}

TEST(CatalogRows, RankBothScalesOfRatingsAsOne) {
  QList<Listed> list = numbered("Fair ", 8);
  for (Listed& film : list) film.rating = 3;
  storeList(list << Listed{"One vote", "", 5} << Listed{"Good", "", 8} << Listed{"Best", "", 4.5});
  const Cards top = wait(CatalogDb::curated(sourceId, films, hiding({}), 20))->top;
  EXPECT_EQ(top.size(), 10);
  EXPECT_EQ(titlesOf(top.first(2)), "Best, Good");
}

TEST(CatalogRows, KeepToALanguageThatHasEnoughCards) {
  for (const auto& [french, newest] : {std::pair{19, "Other"}, {20, "Film t"}}) {
    storeList(numbered("FR| Film ", french) << Listed{"Other"});
    EXPECT_EQ(
        wait(CatalogDb::latest(sourceId, films, anybody, RowLanguage::French))->first().item.name,
        newest);
  }
  EXPECT_EQ(
      wait(CatalogDb::latest(sourceId, films, anybody, RowLanguage::English))->first().item.name,
      "Other");

  // Words of a title that look like tags say nothing.
  for (const auto language : {RowLanguage::French, RowLanguage::English}) {
    storeList(numbered("Vivre en French ", 20) << Listed{"Other"});
    EXPECT_EQ(wait(CatalogDb::latest(sourceId, films, anybody, language))->first().item.name,
              "Other");
  }
}

TEST(CatalogRows, AskForNoLanguageThatSellersDontTag) {
  QList<Listed> list = numbered("EN| Film ", 20) + numbered("FR| Film ", 20);
  storeList(list << Listed{"Newest"});
  for (const Language& language : Language::all()) {
    I18n::setLang(language.id);
    const bool isTagged = language.id == AppLang::fr || language.id == AppLang::en;
    EXPECT_EQ(wait(CatalogDb::latest(sourceId, films, anybody))->first().item.name == "Newest",
              !isTagged)
        << language.ownName.toString();
  }
}

TEST(CatalogRows, FindTheSeasonByTitleAndCategory) {
  const QList<Listed> list{{"Noël blanc", "a", 8}, {"Elf", "n", 6}, {"Klaus", "n", 9.9}, {"Heat"}};
  storeList(list, {{"n", "FILMS DE NOËL"}});
  const auto season = [](const SeasonalQuery& query) {
    return titlesOf(
        wait(CatalogDb::seasonal(sourceId, films, anybody, query, RowLanguage::French)));
  };
  EXPECT_EQ(season({.words = {"NOËL"}, .cats = {"noël"}}), "Elf, Klaus, Noël blanc");
  EXPECT_EQ(season({.words = {"noël"}, .cats = {"pâques"}}), "Noël blanc");
  EXPECT_EQ(season({.cats = {"pâques"}}), "");

  storeList(list + numbered("FR| Noël ", 6));
  EXPECT_EQ(season({.words = {"noël"}, .limit = 1}), "Noël f");
}

TEST(CatalogLookups, FindACardByTitleAndYear) {
  storeList(
      {{"Dune (1984)"}, {"Dune (2021)"}, {"Dune"}, {"Blade Runner"}, {"Up"}, {"Heat (1995)"}});
  storeList({{"Fargo"}}, {}, MediaKind::series);
  const std::tuple<QString, QString, QString> rows[] = {
      {"DUNE", "2021", "vod 2"},     {"Dune", "abc", "vod 3"},
      {"Dune", "", "vod 3"},         {"Dune", "1900", "vod 3"},
      {"Heat", "1994", "vod 6"},     {"Heat", "1986", ""},
      {"Blade Runner 2049", "", ""}, {"Up 2009", "", ""},
      {"Fargo", "", "series 1"},     {"?!", "", ""}};
  for (const auto& [title, year, expected] : rows) {
    const auto card = *wait(CatalogDb::findByClean(sourceId, anybody, title, year));
    EXPECT_EQ(card ? kindName(card->item.kind) + " " + card->item.id : "", expected) << title;
  }
  storeList({{"Dune"}}, {}, MediaKind::series);
  const auto series =
      *wait(CatalogDb::findByClean(sourceId, anybody, "Dune", {}, MediaKind::series));
  EXPECT_EQ(series.value().item.kind, MediaKind::series);
}

TEST(CatalogLookups, FindAFilmOfAnOutsideListWhereSeveralFit) {
  storeList({{"Heist"},
             {"Heist 2001 4K"},
             {"Elf 2003"},
             {"The Batman"},
             {"Batman HD"},
             {"Astérix et Obélix"},
             {"Der Seewolf (Teil 1)"},
             {"Der Seewolf (Teil 2)"}});
  for (const auto& [title, year, id] : {std::tuple{"Heist", "2001", "2"},
                                        {"Elf", "2003", "3"},
                                        {"Batman", "1989", "5"},
                                        {"Astérix & Obélix", "", "6"},
                                        {"Der Seewolf: Teil 2", "", "8"},
                                        {"Der Seewolf (Teil 2)", "", "8"}}) {
    const auto card = *wait(CatalogDb::findByClean(sourceId, anybody, title, year));
    EXPECT_EQ(card ? card->item.id : "", id) << title;
  }
}

TEST(CatalogLookups, FindAFilmThatIsSpelledInTwoWays) {
  storeList({{"Salt & Sand (1994)"},
             {"Salt.Sand.1994.1080p"},
             {"Fog & Mist"},
             {"Fog.Mist.1080p"},
             {"Le Prince (2023)"},
             {"Un Prince (2023)"},
             {"Che (1) (2008)"},
             {"Che (2) (2008)"},
             {"Lagoon (1) (2011)"}});
  const MediaItem second{.id = "7", .name = "Che (2) (2008)"};
  EXPECT_EQ(wait(CatalogDb::cardOf(sourceId, anybody, second)).value().item.id, "8")
      << "its id has a new owner";
  for (const auto& [name, id] : {std::pair{"Salt & Sand", "1"},
                                 {"Salt Sand (1994)", "1"},
                                 {"Fog & Mist", ""},
                                 {"Un Prince (2023)", ""},
                                 {"Che (2008)", ""},
                                 {"Che (2) (2008)", "8"},
                                 {"Lagoon (2) (2011)", ""}}) {
    const auto card = wait(CatalogDb::cardOf(sourceId, anybody, {.name = name}));
    EXPECT_EQ(card ? card->item.id : "", id) << name;
  }
}

TEST(CatalogLookups, TellFilmsOfOneNameApartByTheirYears) {
  storeList({{"Dune (1984)"}, {"Dune"}, {"Dune (2021) HD"}, {"Heat (1995)"}, {"Alien (1979)"}});
  const auto find = [](const QString& name, const Json& raw = {}) {
    const MediaItem title{.name = name, .raw = raw};
    const auto card = wait(CatalogDb::cardOf(sourceId, anybody, title));
    return card ? card->item.id : QString();
  };
  EXPECT_EQ(find("FR - Dune (2021)"), "3");
  EXPECT_EQ(find("Dune", {{"year", "1984"}}), "1");
  EXPECT_EQ(find("Dune (2000)"), "2") << "its year isn't known";
  EXPECT_EQ(find("Heat (1986)"), "");
  EXPECT_EQ(find("Heat"), "4");
  EXPECT_EQ(find("Alien 1979"), "5");

  storeList({{"Up 2009 4K"}, {"Wonder Lady"}, {"Death Race 2000 (1975)"}});
  EXPECT_EQ(find("FR - Up (2009)"), "1");
  EXPECT_EQ(find("Wonder Lady 1984 (2020)"), "");
  EXPECT_EQ(find("Wonder Lady 1984"), "");
  EXPECT_EQ(find("Death Race 2000"), "3");

  storeList({{"Dune (1984)"}, {"Dune"}, {"Dune (2021) HD"}});
  const auto yearOf = [](const MediaItem& kept) {
    return Quality::yearOf(wait(CatalogDb::withYear(sourceId, kept)));
  };
  EXPECT_EQ(yearOf({.id = "3", .name = "dune"}), "2021");
  EXPECT_EQ(yearOf({.id = "3", .name = "Dune (1984)"}), "1984");
  EXPECT_EQ(yearOf({.id = "3", .name = "Heat"}), "") << "the id has a new owner";
}

TEST(CatalogLookups, TellTheSeasonsOfASeriesApart) {
  storeList({{"Dark S02 (2019)"}, {"Dark S01 (2017)"}}, {}, MediaKind::series);
  for (const auto& [name, id] :
       {std::pair{"Dark", "2"}, {"Dark S02", "1"}, {"Dark (S01)", "2"}, {"Dark S03", ""}}) {
    const auto card = wait(
        CatalogDb::cardOf(sourceId, anybody, {.kind = MediaKind::series, .id = "9", .name = name}));
    EXPECT_EQ(card ? card->item.id : "", id) << name;
  }
}

TEST(CatalogLookups, RecognizeATitleThatWasKeptUnderOtherRules) {
  storeList({{"HI - Garden"},
             {"US Marshals"},
             {"|CZ| Harbour"},
             {"D+ - Paper Lanterns (2019)"},
             {"Iron.Harbour.2015.1080p.BluRay.x264-GRP"},
             {"FR ┃ Salt & Sand"},
             {"🇫🇷 ★ Salt and Sand HD"},
             {.name = "Long River (2010)", .year = "1985"},
             {"Deep Water: Part 2 - Home"}});
  const std::tuple<QString, QString, QString> rows[] = {
      {"1", "HI Garden", "1"},
      {"2", "Marshals", "2"},
      {"9", "CZ Harbour", "3"},
      {"4", "D+ Paper Lanterns", "4"},
      {"5", "Iron.Harbour.2015. .BluRay. GRP", "5"},
      {"4", "Paper", ""},
      {"1", "Gardener", ""},
      {"7", "🇫🇷 ★ Salt and Sand HD", "6"},
      {"8", "Long River (2010)", "8"},
      {"8", "Long River (2021)", ""},
      {"1", "US Marshals", "2"}};
  for (const auto& [id, name, expected] : rows) {
    const auto card = wait(CatalogDb::cardOf(sourceId, anybody, {.id = id, .name = name}));
    EXPECT_EQ(card ? card->item.id : "", expected) << name;
  }
  EXPECT_EQ(
      wait(CatalogDb::namesWithoutMark(sourceId, {"D+ Paper Lanterns", "Old Lanterns", "Lanterns",
                                                  "US Marshals", "Deep Water Part 2 Home Part 2"})),
      (QHash<QString, QString>{{"D+ Paper Lanterns", "Paper Lanterns"},
                               {"Deep Water Part 2 Home Part 2", "Deep Water Part 2 Home"}}));
}

TEST(CatalogLookups, FindACardByAnyOfItsVersions) {
  storeList({{"Up"}, {"Dune"}, {"Dune HD"}});
  for (int pass = 0; pass < 2; ++pass, forgetVersionIndex()) {
    EXPECT_EQ(wait(CatalogDb::groupOf(sourceId, anybody, "1")).value().item.name, "Up");
    EXPECT_EQ(wait(CatalogDb::groupOf(sourceId, anybody, "3")).value().item.id, "2");
    EXPECT_FALSE(wait(CatalogDb::groupOf(sourceId, anybody, "_")));
  }
}

TEST(CatalogLookups, PutTheSeriesInFrontThatIsMeant) {
  const auto series = MediaKind::series;
  storeList({{.name = "FR| Dark", .category = "fr", .cover = "dark.jpg"},
             {"EN| Dark", "en"},
             {"DE| Dark 4K", "uhd"}},
            {}, series);
  const auto inCategory = [&](const char* id) {
    return wait(CatalogDb::page(sourceId, series, anybody, {.catId = id}))->value(0);
  };
  const auto kept = [](const char* id) {
    return wait(CatalogDb::cardOf(sourceId, anybody, {.kind = series, .id = id, .name = "Dark"}));
  };
  EXPECT_EQ(wait(CatalogDb::page(sourceId, series, anybody, {}))->value(0).item.id, "1");
  for (const auto& [card, id] :
       {std::pair(inCategory("fr"), "1"), {inCategory("en"), "2"}, {*kept("3"), "3"}}) {
    EXPECT_EQ(card.item.id, id);
    EXPECT_EQ(card.item.name, "Dark");
    EXPECT_EQ(card.item.cover, "dark.jpg");
    EXPECT_EQ(card.item.allIds(), (QSet<QString>{"1", "2", "3"}));
  }
  EXPECT_EQ(wait(CatalogDb::coversOf(sourceId, series, {"2"})).value("2"), "dark.jpg");
}

TEST(CatalogLookups, GiveCoversOfAnyNumberOfCards) {
  storeList({{.name = "Up", .cover = "up.jpg"}, {"Dune"}});
  EXPECT_EQ(wait(CatalogDb::coversOf(sourceId, films, QStringList(900, "2") << "1")),
            (QHash<QString, QString>{{"1", "up.jpg"}}));
}

TEST(CatalogLookups, SearchOtherSourcesWithoutMakingFiles) {
  storeList({{"Avengers"}, {"Avengers 2"}, {"Avengers XXX"}}, {}, films, "one");
  storeList({{"The Avenger"}}, {}, films, "two");
  QStringList found;
  for (const auto& [source, card] :
       *wait(CatalogDb::searchOthers({"two", "missing", "one"}, films, anybody, "Avengers", 1)))
    found << source + ": " + card.item.name;
  EXPECT_EQ(found, (QStringList{"two: The Avenger", "one: Avengers"}));

  EXPECT_FALSE(wait(CatalogDb::hasAnyCatalog("missing")));
  EXPECT_FALSE(wait(CatalogDb::lastWritten("missing")));
  EXPECT_TRUE(wait(CatalogDb::coversOf("missing", films, {"1"})).isEmpty());
  EXPECT_FALSE(QFileInfo::exists(CatalogDb::pathOf("missing")));
}

TEST(CatalogAudience, HoldsOnEveryRoadToACard) {
  storeList({{"Rocky 1", "a", 7},
             {"Rocky 2", "a", 7},
             {"Rocky 3", "hard", 7},
             {"Rocky 4", "x", 7},
             {"Rocky 5", "closed", 7},
             {"Rocky 6: Torture", "a", 7},
             {"Rocky 7", "away", 7}},
            {{"a", "Comédie"},
             {"hard", "Horreur"},
             {"x", "XXX"},
             {"closed", "Manga"},
             {"away", "Sport"}});
  const Audience child(ParentalFilter::forKids({{"Manga", false}}), "another",
                       {{sourceId, {true, {{{}, {"n:Sport"}, {}}}}}});
  const QString seen = "Rocky 2, Rocky 1";

  EXPECT_EQ(pageTitles({.excludeAdult = false}, films, child), seen);
  EXPECT_EQ(pageTitles({.limit = 1, .offset = 1, .query = "rocky"}, films, child), "Rocky 1");
  EXPECT_EQ(pageTitles({.catId = "hard"}, films, child), "");
  EXPECT_EQ(titlesOf(*wait(CatalogDb::latest(sourceId, films, child))), seen);
  EXPECT_EQ(titlesOf(wait(CatalogDb::seasonal(sourceId, films, child, {.words = {"rocky"}}))),
            seen);
  const CuratedRows rows = *wait(CatalogDb::curated(sourceId, films, child, 9));
  EXPECT_EQ(rows.top.size(), 2);
  EXPECT_EQ(titlesOf(rows.sagas.value(0).cards), seen);
  EXPECT_EQ(wait(CatalogDb::searchOthers({sourceId}, films, child, "rocky"))->size(), 2);
  const auto all = wait(CatalogDb::page(sourceId, films, anybody, {.excludeAdult = false}));
  for (const VariantGroup& card : *all) {
    const QString& name = card.item.name;
    EXPECT_EQ(wait(CatalogDb::findByClean(sourceId, child, name))->has_value(), seen.contains(name))
        << name;
    EXPECT_EQ(wait(CatalogDb::groupOf(sourceId, child, card.item.id)).has_value(),
              seen.contains(name) || name == u"Rocky 7")
        << name;
  }
}

TEST(CatalogAudience, AFilmOfSeveralCategoriesIsJudgedByAllOfThem) {
  const QList<Category> categories{
      {"kids", "Family"}, {"any", "Comédie"}, {"hard", "Horreur"}, {"x", "XXX"}, {"uhd", "4K"}};
  const Audience child(ParentalFilter::forKids({{"4K", false}}), sourceId);
  const std::tuple<QStringList, bool> cases[] = {{{"any", "hard"}, false}, {{"hard", "any"}, false},
                                                 {{"kids", "uhd"}, true},  {{"uhd", "kids"}, true},
                                                 {{"any", "uhd"}, false},  {{"kids", "x"}, false},
                                                 {{"any", ""}, true},      {{"", "hard"}, false}};
  for (const auto& [versions, isSeen] : cases) {
    storeList({{"Up", versions[0]}, {"Up HD", versions[1]}}, categories);
    EXPECT_EQ(pageTitles({}, films, child), isSeen ? "Up" : "") << versions.join(u' ');
  }
}

TEST(CatalogAudience, AnAdultTagOfTheProviderCountsThoughTheTitleHasLostIt) {
  for (const char* name : {"[18+] Hot Summer", "Hot Summer (XXX)", "+18 | Hot Summer"}) {
    storeList({{name}, {"Summer of 1918"}});
    EXPECT_EQ(pageTitles({}), "Summer of 1918") << name;
  }
}

TEST(CatalogIndex, AnswersEachCardOnce) {
  storeList({{"Up"}, {"Heat"}});
  const auto found = wait(CatalogIndex::available(
      sourceId, anybody, {{{"Nowhere"}}, {{"Là-haut", "Up"}}, {{"Up"}}, {{"Heat"}, "1995"}}));
  ASSERT_EQ(found.size(), 2);
  EXPECT_EQ(found[0].group.item.name, "Up");
  EXPECT_EQ(found[0].ref, 1);
  EXPECT_EQ(found[1].ref, 3);

  storeList({{"Up"}}, {}, MediaKind::series);
  for (const MediaKind kind : {films, MediaKind::series})
    EXPECT_EQ(
        wait(CatalogIndex::available(sourceId, anybody, {{{"Up"}}}, kind)).value(0).group.item.kind,
        kind);
}

TEST(LangGuard, RefusesTitlesLedByAForeignTag) {
  const std::tuple<QString, bool, bool> rows[] = {
      {"FR - Le Film", true, false},  {"|EN| The Film", false, true}, {"VO - The Film", true, true},
      {"TR| Film MULTI", true, true}, {"AR: The Film", true, true},   {"de - Film", false, false}};
  for (const auto& [title, inFrench, inEnglish] : rows) {
    I18n::setLang(AppLang::fr);
    EXPECT_EQ(LangGuard::ok(title), inFrench) << title;
    I18n::setLang(AppLang::de);
    EXPECT_TRUE(LangGuard::ok(title)) << title;
    I18n::setLang(AppLang::en);
    EXPECT_EQ(LangGuard::ok(title), inEnglish) << title;
  }
}

} // namespace
