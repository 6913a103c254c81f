/*
 * Checks how the app picks its language and puts texts, plurals, dates and sizes into it. The
 * chosen language is global state, so each case sets the one it needs before asking for a text.
 */
#include "support/testing.h"
#include "ui/texts/i18n.h"
#include "ui/texts/lang_dates.h"
#include "ui/texts/languages.h"
#include "ui/texts/translation_table.h"

#include "base/clock.h"
#include "ui/texts/format.h"
#include <QLocale>

TEST(I18n, picksTheTextOfTheLanguageAndFallsBackToEnglish) {
  // Matching is exact, so a trailing space is enough to fall back to English. A sentence is found
  // both as a template with its markers and with the values already filled in.
  const struct {
    AppLang lang;
    QString english, shown;
  } cases[] = {
      {AppLang::fr, "Appearance", "en français"},
      {AppLang::en, "Appearance", "Appearance"},
      {AppLang::de, "Appearance", "Darstellung"},
      {AppLang::de, "Appearance ", "Appearance "},
      {AppLang::nl, "Step %1 of %2", "Stap %1 van %2"},
      {AppLang::es, "Step 2 of 5", "Paso 2 de 5"},
      {AppLang::it, "Lisa's year 2024", "Il 2024 di Lisa"},
      {AppLang::de, "5 min left", "Noch 5 Min"},
  };
  for (const auto& [lang, english, shown] : cases) {
    I18n::setLang(lang);
    EXPECT_EQ(I18n::l("en français", english), shown);
  }
}

TEST(I18n, frenchCountsBelowTwoAsOneAndKeepsItsSpaces) {
  const std::pair<double, const char*> counts[] = {
      {0, "titre"}, {1, "titre"}, {1.5, "titre"}, {2, "titres"}};
  for (const auto& [number, expected] : counts) {
    I18n::setLang(AppLang::fr);
    EXPECT_EQ(I18n::plural(number, "titre", "titres"), expected) << number;
    I18n::setLang(AppLang::en);
    EXPECT_EQ(I18n::plural(number, "title", "titles"), number == 1 ? "title" : "titles") << number;
  }
  I18n::setLang(AppLang::fr);
  // Plain spaces before French punctuation and inside the quotes become non-breaking, so a line
  // can't break there.
  EXPECT_EQ(I18n::l("Tri : « %1 » à %2 % pour %3 ?", ""),
            u"Tri\u00a0: «\u00a0%1\u00a0» à %2\u00a0% pour %3\u00a0?");
}

TEST(I18n, anExactCodeWinsOverTheSystemsLanguage) {
  QLocale::setDefault(QLocale("pt_BR"));
  // Case doesn't matter for a bare code, but "en-US" isn't one and yields to the system's
  // language. Norwegian isn't offered, so it ends at English.
  EXPECT_EQ(I18n::resolve("DE"), AppLang::de);
  for (const auto* code : {"auto", "", "en-US"})
    EXPECT_EQ(I18n::resolve(code), AppLang::pt) << code;
  QLocale::setDefault(QLocale("nb_NO"));
  EXPECT_EQ(I18n::resolve("auto"), AppLang::en);
}

TEST(TranslationTable, templatesNeedTextOfTheirOwnAndLeaveValuesAlone) {
  TranslationTable table({{"%1 h", "%1 Std."}, {"%1 plays %2", "%2 von %1 (%3)"}, {"ab%1ba", "x"}});
  // One letter is too little fixed text for a template to match by.
  EXPECT_EQ(table.translate("5 h"), std::nullopt);
  // The beginning "ab" and the end "ba" may not share the one "b".
  EXPECT_EQ(table.translate("aba"), std::nullopt);
  // The values are put in together: the "%2" inside the first stays as it is, and so does a marker
  // without a value.
  EXPECT_EQ(table.translate("100%2 plays A plays B"), "A plays B von 100%2 (%3)");
}

TEST(LangDates, everyLanguageHasAllNames) {
  for (const Language& language : Language::all()) {
    I18n::setLang(language.id);
    EXPECT_EQ(LangDates::monthsShort().size() + LangDates::monthsLong().size(), 24);
    EXPECT_EQ(LangDates::daysShort().size() + LangDates::daysLong().size(), 14);
  }
  I18n::setLang(AppLang::de);
  EXPECT_EQ(LangDates::daysLong().first(), "Montag");
}

TEST(Format, followsTheLanguage) {
  const QDateTime friday({2025, 3, 7}, {9, 5});
  // Today is Sunday 9 March, so Friday gets its date and the day after it is "Yesterday".
  Clock::set(friday.addDays(2));
  I18n::setLang(AppLang::en);
  // The unit is chosen before rounding: one byte less than a megabyte still reads 1024 KB. Spans
  // leave out zero seconds, so 120 gives "2min" and 125 gives "2min 5s".
  const std::pair<QString, QString> cases[] = {
      {Format::clock(friday), "09:05"},
      {Format::day(friday), "Fri 7 Mar"},
      {Format::day(friday.addDays(1)), "Yesterday"},
      {Format::playTime(3599), "59:59"},
      {Format::playTime(3600), "1:00:00"},
      {Format::length(59), "59 min"},
      {Format::shortLength(65), "1h05"},
      {Format::timeLeft(65), "1 h 05 left"},
      {Format::shortSpan(45), "45s"},
      {Format::shortSpan(120), "2min"},
      {Format::shortSpan(125), "2min 5s"},
      {Format::size(0), "0 KB"},
      {Format::size(1'048'575), "1024 KB"},
      {Format::size(1'073'741'823), "1024 MB"},
  };
  for (const auto& [text, expected] : cases) EXPECT_EQ(text, expected);
  I18n::setLang(AppLang::fr);
  EXPECT_EQ(Format::size(1'073'741'824), "1,0 Go");
}
