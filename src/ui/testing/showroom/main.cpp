// Opens the showroom. Without steps it stays open, to be tried by hand.
//
//   showroom [--light] [--comfort] [--lang de] [--size 1920x1080] [STEP...]
//
// A step is keys ("Down*2 OK"), or the name of a picture to save ("menu.png").

#include <QCommandLineParser>
#include <QGuiApplication>

#include "ui/testing/showroom/showroom.h"
#include "ui/texts/i18n.h"
#include "ui/theme/palette.h"
#include "ui/theme/perf.h"

int main(int argc, char** argv) {
  const QGuiApplication application(argc, argv);
  QCommandLineParser options;
  options.addHelpOption();
  options.addOptions({{"light", "Light colours."},
                      {"comfort", "Comfort mode."},
                      {"lang", "The language.", "code", "en"},
                      {"size", "The window's size in logical pixels.", "WxH", "1280x720"}});
  options.process(application);

  C::applyMode(options.isSet("light"));
  Perf::setComfort(options.isSet("comfort"));
  const QString size = options.value("size");
  Showroom room(Showroom::Rows, {size.section('x', 0, 0).toInt(), size.section('x', 1).toInt()});
  I18n::setLang(I18n::resolve(options.value("lang")));

  const QStringList steps = options.positionalArguments();
  if (steps.isEmpty()) return QGuiApplication::exec();
  for (const QString& step : steps) {
    if (!step.endsWith(".png"))
      qInfo().noquote() << room.window.walk(step);
    else if (!room.window.save(step))
      return 1;
  }
  return 0;
}
