// Serves the demo household and opens the real program beside it, with the demo source added.

#include "base/files.h"
#include "journeys/harness/lived_in.h"
#include "journeys/harness/moving_in.h"
#include "store/store.h"
#include "support/waits.h"

#include <QCommandLineParser>
#include <QFileInfo>
#include <QGuiApplication>
#include <QProcess>
#include <iostream>

namespace {

/// The household is kept from run to run, so the peers' port may have changed under its sources.
void moveInOrFollow(const Peers& peers) {
  // This store is closed again when the function returns, before main starts the program on the
  // same folder.
  Store store(Paths::data());
  wait(store.init());
  const QList<Source> sources = {sourceOf(peers.panel()), sourceOf(peers.playlist()),
                                 sourceOf(peers.portal())};
  // Only a household that isn't onboarded yet gets sources, profiles and some history; a kept one
  // goes on to the comparison of addresses below.
  if (!store.settings().get(setting::onboarded)) {
    moveIn(store, {.sources = sources,
                   .profiles = {profileNamed("Anna"), profileNamed("Milo", true)},
                   .isPrepared = false,
                   .settings = {{"lang", "auto"}}});
    return liveALittle(store, peers);
  }

  const QString current = store.sources().currentId();
  // Sources are matched by id. One whose url still fits is left alone, and one that was deleted in
  // the demo isn't brought back, since byId finds nothing for it.
  for (const Source& source : sources)
    if (const Source* kept = store.sources().byId(source.id); kept && kept->url != source.url)
      store.sources().add(source);
  // Whatever the adds did to the selection, the source that was current before them is current
  // again.
  store.sources().select(current);
  wait(store.flush());
}

QProcessEnvironment pointedAt(Endpoints endpoints, QProcessEnvironment environment) {
  endpoints.site.clear(); // the peers play none
  // Paths::data() is read here, so Paths::redirect has to come before this call.
  environment.insert("TAVLO_DATA", Paths::data());
  for (const auto& [name, value] : endpoints.variables())
    environment.insert(QString::fromLatin1(name), value);
  return environment;
}

/// True once the program has drawn its first frame and signed in to the demo source.
bool comesUp(const QProcess& program) {
  // Until the program has written its log the read fails and counts as an empty text, which means
  // "not yet".
  const auto journal = [] { return Files::read(Paths::data("logs/session.log")).valueOr({}); };
  const auto isOver = [&] {
    return program.state() == QProcess::NotRunning || journal().contains("boot_preload");
  };
  // The wait also ends when the program quits early, so it has to be running still. Reaching
  // "boot_preload" isn't enough either: a sign-in that failed or a logged error counts as not up.
  const bool isUp = waitUntil(isOver, 60s) && program.state() == QProcess::Running &&
                    journal().contains("first frame") && journal().contains("ok: true") &&
                    !journal().contains("[err]");
  std::cout << journal().toStdString() << (isUp ? "The program is up.\n" : "It didn't come up.\n");
  return isUp;
}

} // namespace

int main(int argc, char** argv) {
  // Copied before the next line changes this process, so the program opens a real window and
  // doesn't inherit "offscreen".
  const QProcessEnvironment ofTheUser = QProcessEnvironment::systemEnvironment();
  qputenv("QT_QPA_PLATFORM", "offscreen"); // the peers paint pictures, but show nothing
  const QGuiApplication application(argc, argv);
  QCommandLineParser parser;
  parser.addHelpOption();
  parser.addOptions({
      {"data", "The demo's data folder.", "folder", "demo"},
      {"port", "The peers' port; any free one when it is taken, or 0.", "number", "18470"},
      {"until-first-frame", "Ends as soon as the program is up, and tells whether it came up."},
  });
  parser.process(application);

  // Text that is no port number, such as "abc" or "70000", becomes 0.
  std::optional<Peers> peers(Peers::Options{.port = parser.value("port").toUShort()});
  if (!peers->isListening()) peers.emplace();
  Paths::redirect(QFileInfo(parser.value("data")).absoluteFilePath());
  moveInOrFollow(*peers);
  // The log of the last run holds the same words that comesUp looks for, and would make it answer
  // too early.
  QFile::remove(Paths::data("logs/session.log"));

  QProcess program;
  program.setProcessChannelMode(QProcess::ForwardedChannels);
  program.setProcessEnvironment(pointedAt(endpointsOf(*peers), ofTheUser));
  program.start(QCoreApplication::applicationDirPath() + "/tavlo", QStringList());
  const bool isTrial = parser.isSet("until-first-frame");
  // Without the trial a successful start is enough, and the wait below lasts until the user closes
  // the program.
  const bool isUp = program.waitForStarted() && (!isTrial || comesUp(program));
  if (isTrial) program.kill();
  program.waitForFinished(-1);
  // A trial ends by kill, so the program's own exit code would tell nothing; it counts only in a
  // normal run.
  return !isUp ? 1 : isTrial ? 0 : program.exitCode();
}
