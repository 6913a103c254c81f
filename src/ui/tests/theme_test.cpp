#include "support/testing.h"
#include "ui/texts/i18n.h"
#include "ui/theme/colors.h"
#include "ui/theme/palette.h"
#include "ui/theme/perf.h"
#include "ui/theme/responsive.h"
#include "ui/theme/ui.h"

#include <QQmlComponent>
#include <QQmlEngine>
#include <QRawFont>
#include <QTextLayout>
#include <QWindow>

TEST(Palette, theLightModeDarkensTheChosenColoursOnlyOnce) {
  C::applyTheme("or");
  C::applyMode(true);
  const auto darkened = C::accent3();
  EXPECT_NEAR(darkened.lightnessF(), 0.32, 0.005);
  EXPECT_NEAR(darkened.hslHue(), QColor(0xD97706).hslHue(), 1);
  C::applyMode(false);
  EXPECT_EQ(colorToHex(C::accent3()), "#FDE047");
  C::applyMode(true);
  EXPECT_EQ(C::accent3(), darkened);
  EXPECT_NEAR(C::veil(0.9).alphaF(), 0.96, 0.001);

  C::applyMode(false);
  C::applyTheme("custom");
  EXPECT_EQ(colorToHex(C::accent()), "#29C5E8");
}

TEST(Palette, theLastAmbientPopBringsBackThePaletteChosenMeanwhile) {
  const auto cyan = C::accent();
  AmbientAccent::push(Qt::red);
  AmbientAccent::push(Qt::red);
  AmbientAccent::pop();
  EXPECT_GT(C::accent().red(), cyan.red() + 100);
  C::applyTheme("rose");
  AmbientAccent::push(Qt::green);
  AmbientAccent::pop();
  AmbientAccent::pop();
  EXPECT_EQ(colorToHex(C::accent()), "#FF4D8D");
}

TEST(Colors, readsHexadecimalTexts) {
  EXPECT_EQ(hexToColor("#FF0000"), QColor(255, 0, 0));
  EXPECT_EQ(hexToColor(" 80ff0000 "), QColor(255, 0, 0, 128));
  EXPECT_EQ(hexToColor("#FF00GG"), std::nullopt);
  EXPECT_EQ(hexToColor(""), std::nullopt);
}

TEST(Perf, hintsCountOnlyInTheAutomaticMode) {
  const struct {
    QString mode;
    bool sticky, tv, low, probation;
  } cases[] = {{"low", false, false, true, false},
               {"high", true, true, false, false},
               {"auto", true, true, true, false},
               {"auto", false, true, true, true},
               {"auto", false, false, false, false}};
  for (const auto& [mode, sticky, tv, low, probation] : cases) {
    Perf::applyMode(mode, false, sticky, tv);
    EXPECT_EQ(std::pair(Perf::low(), Perf::onProbation()), std::pair(low, probation)) << mode;
  }
}

TEST(Responsive, switchesExactlyAtItsThresholds) {
  QWindow window;
  Responsive::watch(window);
  const auto classesAt = [&](int width, int height) {
    window.resize(width, height);
    return std::tuple(Responsive::isPhone(), Responsive::isWide(), Responsive::roomyPreview());
  };
  EXPECT_EQ(classesAt(599, 800), std::tuple(true, false, false));
  EXPECT_EQ(classesAt(600, 520), std::tuple(false, false, true));
  EXPECT_EQ(classesAt(1000, 519), std::tuple(false, true, false));
}

TEST(Theme, theSignsInProvidersNamesNeedNoFontOfTheSystem) {
  QFont font(Ui::family());
  font.setPixelSize(20);
  QTextLayout name(u"Ⓖ Ⓢ 🅷🄳 ᴴᴰ ⁴ᴷ ʀᴀᴡ ꜰʜᴅ 𝗛𝗗 ＨＤ ┃FR┃ ══ ▎● ★ ✪ ➤ ▶ → 【US】 《UK》"_qs, font);
  name.beginLayout();
  const QTextLine line = name.createLine();
  name.endLayout();
  EXPECT_EQ(line.height(), 26); // as that of plain words
  for (const QGlyphRun& run : name.glyphRuns())
    EXPECT_TRUE(run.rawFont().familyName() == u"Outfit" ||
                run.rawFont().familyName() == u"Tavlo Signs")
        << run.rawFont().familyName();
}

TEST(Theme, bindingsFollowEveryChange) {
  QQmlEngine engine;
  QQmlComponent component(&engine);
  component.setData(R"(import QtQuick
    import Tavlo.Ui
    TText {
      size: 20
      readonly property string word: I18n.l("Apparence", "Appearance")
      readonly property color ink: C.ink(1)
      readonly property int gap: Ui.px(10)
      readonly property int removed: Perf.anim(100)
      readonly property int shortened: Motion.guide(260)
      readonly property color ring: Ui.focusColor
      text: [word, ink, C.accent, font.pixelSize, gap, removed, shortened, ring].join(" ")
    })",
                    {});
  const std::unique_ptr<QObject> label(component.create());
  ASSERT_TRUE(label) << component.errorString();
  const auto shown = [&] { return label->property("text").toString(); };

  EXPECT_EQ(shown(), "Apparence #ffffff #29c5e8 20 10 100 260 #ffffff");
  I18n::setLang(AppLang::de);
  EXPECT_EQ(shown(), "Darstellung #ffffff #29c5e8 20 10 100 260 #ffffff");
  C::applyAccent(QColor(0x102030));
  C::applyMode(true);
  EXPECT_EQ(shown(), "Darstellung #17141d #102030 20 10 100 260 #17141d");
  Perf::setComfort(true);
  EXPECT_EQ(shown(), "Darstellung #17141d #102030 24 12 0 156 #c26a00");
  Ui::setTextScale(1.5);
  EXPECT_EQ(shown(), "Darstellung #17141d #102030 26 13 0 156 #c26a00");
}
