// Runs the program by a script of keys and saves pictures on the way; see tools/look.

#include "base/files.h"
#include "journeys/harness/journey.h"
#include "journeys/harness/lived_in.h"
#include "journeys/harness/script.h"
#include "peers/cast/cast_receiver.h"
#include "player/testing/watching.h"
#include "store/store.h"

#include <QCommandLineParser>
#include <QGuiApplication>
#include <QTemporaryDir>
#include <clocale>
#include <future>
#include <iostream>

namespace {

void describe(QCommandLineParser& parser) {
  parser.addHelpOption();
  parser.addPositionalArgument(
      "steps", "Keys (Down*3, OK, hold:OK), choose=TILE, fill=TEXT, see=TEXT, wait=MS, shot=FILE.");
  parser.addOptions({
      {"size", "The window in logical pixels.", "WxH", "1280x720"},
      {"source", "xtream, single (a login with one line), m3u, stalker, or none for a first start.",
       "kind,kind", "xtream"},
      {"set", "A setting, with its value in JSON: lang='\"de\"'.", "key=value"},
      {"data", "Goes on with this data folder instead of a new household.", "folder"},
      {"backend", "Uses the backend and public services of these peers instead of its own.",
       "address"},
      {"provider", "Its sources lie on those peers, one behind the other.", "address,address"},
      {"panel", "What its panel does otherwise: " + habitNames().join(", ") + '.', "habit,habit"},
      {"driven", "Takes its steps from the standard input, and answers each with a line of JSON."},
      {"new-household", "Without the history, favourites and list that it has on a panel."},
      {"no-backend", "Runs without a backend, as most households do."},
  });
}

// Any kind but m3u and stalker falls through to the panel, so "xtream" and a misspelt kind give
// the same source; "single" differs only in its account.
Peers::Source offered(const Peers& peers, const QString& kind) {
  if (kind == u"m3u") return peers.playlist();
  if (kind == u"stalker") return peers.portal();
  return peers.panel(kind == u"single" ? Account::OneConnection : Account::Good);
}

// Gives the store one source for each kind in the list, in that order, together with two profiles.
void moveIntoDemo(const Peers& peers, const QStringList& kinds, const QStringList& providers) {
  if (kinds == QStringList("none")) return;
  QList<Source> sources;
  for (const QString& kind : kinds) {
    Peers::Source source = offered(peers, kind);
    // The number of sources so far picks the provider, and the last one serves all that follow:
    // three kinds with the addresses A and B lie on A, B and B.
    if (!providers.isEmpty())
      source.url.replace(peers.address(), providers.value(sources.size(), providers.last()));
    // The number keeps repeated kinds apart: "xtream,xtream" becomes xtream and xtream1.
    sources << sourceOf(source, sources.isEmpty() ? kind : kind + QString::number(sources.size()));
  }
  moveIn(Store::get(),
         {.sources = sources, .profiles = {profileNamed("Anna"), profileNamed("Milo", true)}});
}

void applySettings(const QStringList& assignments) {
  Settings& settings = Store::get().settings();
  // The text is cut at the first "=" only, so a value may contain more of them.
  for (const QString& assignment : assignments) {
    const QString value = assignment.section(u'=', 1);
    // What isn't valid JSON is stored as plain text, so lang=de does the same as lang='"de"',
    // while true and 12 keep their JSON types.
    settings.set(assignment.section(u'=', 0, 0), json::parse(value).value_or(value));
  }
}

/// The program runs on meanwhile. Empty at the end of the input.
QString nextStep() {
  // getline blocks, so it gets a thread of its own while this one keeps the program going. A blank
  // line reads as empty too and therefore ends the run like the end of the input.
  auto reading = std::async(std::launch::async, [] {
    std::string line;
    std::getline(std::cin, line);
    return QString::fromStdString(line);
  });
  // After an hour without a line the wait gives up, and get() then blocks this thread until one
  // arrives.
  std::ignore = waitUntil([&] { return reading.wait_for(0s) == std::future_status::ready; }, 1h);
  return reading.get();
}

// Answers each step with one line of JSON. A step that fails is reported with "done": false and
// the loop goes on, unlike the steps of the command line, where the first failure ends the run.
void beDriven(Remote& remote) {
  // Without a shell no step is read and nothing is answered; main then closes the window.
  if (!waitUntil([] { return Pages::get().find("shell"); }, 120s)) return;
  for (QString step = nextStep(); !step.isEmpty(); step = nextStep()) {
    const bool done = playStep(remote, step);
    if (!done) qWarning() << step << "failed among" << remote.texts();
    Json state{{"done", done}, {"focus", remote.focused().toStdString()}};
    if (openedPlayer() && onScreen().isOpened())
      state.update({{"playing", onScreen().wantsPlaying()}, {"position", onScreen().position()}});
    // endl flushes, so whoever drives the program gets the answer before sending the next step.
    std::cout << state << std::endl;
  }
}

} // namespace

int main(int argc, char** argv) {
  prepareUnattendedRun();
  qputenv("DBUS_SESSION_BUS_ADDRESS", "disabled:"); // no notice reaches the real desktop
  const QGuiApplication application(argc, argv);
  // On Unix the application object takes over the user's locale, so this has to follow it.
  // Otherwise C functions could read and write "0,5" for 0.5.
  std::setlocale(LC_NUMERIC, "C");
  QCommandLineParser parser;
  describe(parser);
  parser.process(application);

  QTemporaryDir fresh;
  // Comes before the first use of the store, which would otherwise open the folder of the real
  // user.
  Paths::redirect(parser.isSet("data") ? parser.value("data") : fresh.path());
  Peers peers;
  for (const QString& habit : parser.value("panel").split(u',', Qt::SkipEmptyParts))
    if (!adoptHabit(peers, habit)) qFatal("No panel does \"%s\".", qUtf8Printable(habit));
  // The address may be given with or without Peers::backendRoot, because it is taken out here.
  Endpoints endpoints =
      endpointsOf(parser.isSet("backend") ? parser.value("backend").remove(Peers::backendRoot)
                                          : peers.address());
  if (parser.isSet("no-backend")) endpoints.backend.clear();
  const CastReceiver chromecast;
  endpoints.castSearch = chromecast.searchAddress();
  // The endpoints are complete only now, with the backend and the cast address settled, and they
  // are set before the store and the app start.
  Endpoints::set(endpoints);

  wait(Store::get().init());
  // Pictures and steps rely on English labels. A folder that is already onboarded keeps its
  // language, and --set can still change it below.
  if (!Store::get().settings().get(setting::onboarded)) Store::get().settings().set("lang", "en");
  if (!parser.isSet("data"))
    moveIntoDemo(peers, parser.value("source").split(u','),
                 parser.value("provider").split(u',', Qt::SkipEmptyParts));
  else
    fresh.remove();
  // Compares the whole option, so "xtream,m3u" moves in without a history.
  if (!parser.isSet("data") && !parser.isSet("new-household") && parser.value("source") == "xtream")
    liveALittle(Store::get(), peers);
  // Comes last, so that these values win over what moving in has set.
  applySettings(parser.values("set"));

  bool failed = false;
  // _Exit runs no destructors, so the temporary folder has to be removed by hand. The flag is
  // captured by reference and read at the end, which makes the exit code tell of a step that
  // failed after this line.
  App app([&] {
    fresh.remove();
    std::_Exit(failed);
  });
  // "1280x720" gives 1280 and 720; a missing or unreadable part gives 0.
  const QStringList size = parser.value("size").split(u'x');
  Remote remote =
      startUnattended(app, Journey::Splash::Skip, {size.value(0).toInt(), size.value(1).toInt()});
  // Stops at the first failure, since the steps after it count on the focus that it should have
  // reached. The line printed for each step shows where the focus went.
  for (const QString& step : parser.positionalArguments()) {
    failed = !playStep(remote, step);
    std::cout << step.toStdString() << (failed ? " FAILED" : "") << "  →  "
              << remote.focused().toStdString() << std::endl;
    if (failed) break;
  }
  // Driven steps follow those of the command line, also after one of them failed, and don't change
  // the exit code.
  if (parser.isSet("driven")) beDriven(remote);
  app.window()->close();
  return QGuiApplication::exec();
}
