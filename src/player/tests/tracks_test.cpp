/*
 * Checks how tracks are chosen and labelled, how audio description is recognised and toggled, and
 * how the subtitle style is stored and read back. Track lists come from the helper tracks, whose
 * ids are positions counted from 1, so an expected id tells which entry won. The style cases work
 * on the one shared Store and wait for its init before they touch a setting.
 */
#include "player/tracks/audio_description.h"
#include "player/tracks/subtitle_style.h"
#include "player/tracks/track_languages.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/texts/i18n.h"

namespace {

/// Tracks of these languages and titles, with the ids "1", "2" …
QList<EngineTrack> tracks(std::initializer_list<std::pair<QString, QString>> tags) {
  QList<EngineTrack> all;
  for (const auto& [language, title] : tags)
    all.append({.id = QString::number(all.size() + 1), .language = language, .title = title});
  return all;
}

} // namespace

TEST(Tracks, ALanguageIsFoundByItsTagAndElseByAWordOfTheTitle) {
  EXPECT_EQ(pickLanguage(tracks({{"und", "VO"}, {"und", "TrueFrench AC3"}}), "fr"), "2");
  // The tag of the second track wins over the title of the first, whatever its capitals and
  // region.
  EXPECT_EQ(pickLanguage(tracks({{"", "VFF"}, {"FRA-ca", ""}}), "fr"), "2");
  EXPECT_FALSE(pickLanguage(tracks({{"eng", "Frenchman's commentary"}}), "fr"));
  EXPECT_FALSE(pickLanguage(tracks({{"und", ""}}), ""));
}

TEST(Tracks, AnEarlierChoiceIsFoundByBothTagsThenByLanguageThenByTitle) {
  const auto offered = tracks({{"eng", "VFQ"}, {"fre", "VFF 5.1"}, {"fre", "VFQ"}, {"", ""}});
  // Capitals and outer spaces are ignored, and track 1 loses because only its title matches.
  EXPECT_EQ(pickTrack(offered, "FRE", " vfq"), "3");
  EXPECT_EQ(pickTrack(offered, "fre", "VFF"), "2");
  // "fr" is not taken for the tag "fre", so the title decides and the first "VFQ" wins, although
  // that track is English.
  EXPECT_EQ(pickTrack(offered, "fr", "VFQ"), "1");
  EXPECT_FALSE(pickTrack(offered, "deu", ""));
  // Empty tags ask for nothing, so they must not find track 4, whose tags are empty too.
  EXPECT_FALSE(pickTrack(offered, "", ""));
}

TEST(Tracks, ALabelSaysNothingTwice) {
  I18n::setLang(AppLang::fr);
  // A title that repeats the language is dropped, and so is a channel count the title already
  // names. "hin" has no name here and shows as its tag; with no usable language, title or channel
  // name, the id makes the label.
  const std::pair<EngineTrack, QString> cases[] = {
      {{.language = "fr-CA", .title = "Français", .channels = 2}, "Français · Stéréo"},
      {{.language = "eng", .title = "ENG", .channels = 8}, "Anglais · 7.1"},
      {{.language = "hin", .title = "Hindi 5.1", .channels = 6}, "hin · Hindi 5.1"},
      {{.id = "3", .language = "und", .channels = 3}, "Piste 3"},
  };
  for (const auto& [track, label] : cases) EXPECT_EQ(playbackTrackLabel(track), label);
}

TEST(AudioDescription, IsKnownByItsTitle) {
  for (const char* title : {"Audiodescription", "Description audio", "VF AD", "VF [A.D.]",
                            "Audiodeskription", "Áudio-descrição"})
    EXPECT_TRUE(AudioDescription::isNamedIn(title)) << title;
  for (const char* title : {"Director's cut", "HD", "Canada"})
    EXPECT_FALSE(AudioDescription::isNamedIn(title)) << title;
}

TEST(AudioDescription, GoesOnAndOffInTheSameLanguage) {
  auto audio = tracks({{"eng", ""}, {"eng", "AD"}, {"fre", ""}, {"fre", "Français"}});
  audio[3].visualImpaired = true;
  // Selects one track, by its id, in a fresh copy, so calls don't affect each other; an empty id
  // means there is nothing to switch to.
  const auto from = [&](int selected) {
    auto copy = audio;
    copy[selected - 1].selected = true;
    return AudioDescription::toggleTarget(copy).value_or(EngineTrack()).id;
  };
  EXPECT_EQ(from(3), "4");
  EXPECT_EQ(from(4), "3");
  audio = tracks({{"fre", "AD"}});
  EXPECT_EQ(from(1), "");
}

TEST(SubtitleStyle, ReadsWhateverIsStored) {
  wait(Store::get().init());
  // Short text is filled with zeros in front, so "#ff0" becomes 000FF0 and not yellow. Text that
  // is no number gives white, but empty text gives opaque black.
  const std::pair<QString, QRgb> colors[] = {{"#00ff00", 0xFF00FF00},
                                             {"#ff0", 0xFF000FF0},
                                             {"80FFFFFF", 0x80FFFFFF},
                                             {"zz", 0xFFFFFFFF},
                                             {"", 0xFF000000}};
  for (const auto& [text, rgba] : colors) {
    Store::get().settings().set("sub_color", text);
    EXPECT_EQ(SubtitleStyle::look().color.rgba(), rgba) << text;
  }
  Store::get().settings().set("sub_weight", 450);
  EXPECT_EQ(SubtitleStyle::look().drawnWeight(), 400);
}

TEST(SubtitleStyle, StoresRoundValuesWithinItsLimits) {
  wait(Store::get().init());
  const auto stored = [](const char* key) {
    return json::dump(Store::get().settings().value(key));
  };
  SubtitleStyle::applyPreset(1);
  EXPECT_EQ(stored("sub_color"), "\"f5f1e6\"");
  EXPECT_EQ(SubtitleStyle::presetIndex(), 1);

  for (int press = 0; press < 3; ++press) SubtitleStyle::stepScale(1);
  // Three steps lead from the preset's 0.9 to 1.2. Rounding matters here, as 1.1 + 0.1 in doubles
  // is slightly more than 1.2.
  EXPECT_EQ(stored("sub_scale"), "1.2");
  // Colour and weight are still those of preset 1, but the scale alone is enough to leave it.
  EXPECT_EQ(SubtitleStyle::presetIndex(), -1);
  SubtitleStyle::stepScale(20);
  EXPECT_EQ(stored("sub_scale"), "2.2");
  SubtitleStyle::stepBottom(-2);
  EXPECT_EQ(SubtitleStyle::bottom(), 8);
}
