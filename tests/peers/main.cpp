// Serves the demo household until it is ended. Its one line of output says where.

#include <QCommandLineParser>
#include <QGuiApplication>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <cstdio>

#include "base/clock.h"
#include "peers/cast/cast_receiver.h"
#include "peers/peers.h"

namespace {

/// By the values of `Refusal`.
const QStringList refusals{"403",        "404",       "nothing",   "clip",
                           "whole-clip", "slow-clip", "long-clip", "words"};
/// By the values of `PortalKind`.
const QStringList portals{"panel", "original", "original-with-files"};

// Options without a default here have an empty value when they are not given, which the number
// conversions in `optionsOf()` and `main()` turn into 0. The names of portals and refusals come
// from the same lists that are searched later, so the help and the parsing agree.
void describe(QCommandLineParser& parser) {
  parser.setApplicationDescription("Plays the services that Tavlo talks to, on loopback.");
  parser.addHelpOption();
  parser.addOptions({
      {"port", "The port to listen on; any free one without it.", "number"},
      {"titles", "The rows of the film list; those of 800 films without it.", "number"},
      {"channels", "The number of channels; the usual 64 without it.", "number"},
      {"household", "All that is offered, by name: household/offer_file.h has the form.", "file"},
      {"connections", "Streams at once for each source; no limit without it.", "number"},
      {"freed-after", "For so long a closed stream still counts.", "ms", "1000"},
      {"strict", "A channel is refused on a second connection like any other."},
      {"latest-wins", "No stream is refused: the one that has run longest is cut."},
      {"closes-after", "Every stream is closed so long after its beginning.", "ms", "0"},
      {"film-speed", "Films and episodes come no faster than so.", "bytes a second", "0"},
      {"clock", "All channels show the minute and second of their pictures."},
      {"playlist",
       "How the playlist is written: tokens, headers, terse, many-guides, namesakes, "
       "third-namesake, new-groups, moved, \"(S01E02)\", 1x02, \"2. Bölüm\", windows-1251, -GROUP for "
       "one that is dropped.",
       "habit,habit"},
      {"archive", "How archives are sent: paced, growing.", "habit,habit"},
      {"portal", "The software of the portal: " + portals.join(", ") + ".", "kind",
       portals.first()},
      {"refusal", "What a stream gets without a free line: " + refusals.join(", ") + ".", "answer",
       refusals.first()},
      {"panel", "What the panel does otherwise: " + habitNames().join(", ") + '.', "habit,habit"},
  });
}

// Text that is no number counts as 0, as if the option were missing, and so does a port above
// 65535. An unknown portal name is not found, which gives -1, and `std::max` lifts that to 0, the
// panel.
Peers::Options optionsOf(const QCommandLineParser& parser) {
  return {
      .port = parser.value("port").toUShort(),
      .size = {.filmRows = parser.value("titles").toInt(),
               .channels = parser.value("channels").toInt(),
               .file = parser.value("household")},
      .connectionLimit = parser.value("connections").toInt(),
      .showsClock = parser.isSet("clock"),
      .portal = PortalKind(std::max<qsizetype>(portals.indexOf(parser.value("portal")), 0)),
  };
}

// The position in `refusals` is the value of the enum, so both must keep the same order: "clip"
// stands at index 3, which is `Refusal::Clip`. An unknown answer becomes 0, `Refusal::Forbidden`.
Refusal refusalOf(const QString& answer) {
  return Refusal(std::max<qsizetype>(refusals.indexOf(answer), 0));
}

QByteArray announcement(const Peers& peers, const CastReceiver& chromecast) {
  QJsonArray sources;
  for (const auto& source : {peers.panel(), peers.portal(), peers.playlist()}) {
    sources.append(QJsonObject{{"type", source.type},
                               {"name", source.name},
                               {"url", source.url},
                               {"user", source.user},
                               {"pass", source.password},
                               {"mac", source.mac}});
  }
  const QJsonObject all{{"address", peers.address()},
                        {"backend", peers.backendAddress()},
                        {"token", Peers::backendToken()},
                        {"guide", peers.guideUrl(GuideFile::Gzip)},
                        {"cast_search", chromecast.searchAddress()},
                        {"cast_port", chromecast.port()},
                        {"sources", sources}};
  // The compact form has no line breaks, which keeps the announcement on the one line that a
  // reader waits for.
  return QJsonDocument(all).toJson(QJsonDocument::Compact);
}

} // namespace

int main(int argc, char** argv) {
  // Pictures need fonts, but no display.
  qputenv("QT_QPA_PLATFORM", "offscreen");
  // Qt chooses its platform when the application is made, so the variable above has to be set
  // before this.
  const QGuiApplication application(argc, argv);
  QCommandLineParser parser;
  describe(parser);
  // Ends the program by itself after `--help` or an unknown option, before any port is opened.
  parser.process(application);
  Peers peers(optionsOf(parser));
  // The other accounts keep the habits they have by default, whatever the command line says.
  for (const auto account : {Account::Good, Account::Playlist, Account::Portal})
    peers.setLineHabits(account, {.freedAfter = Millis(parser.value("freed-after").toInt()),
                                  .countsConnections = parser.isSet("strict"),
                                  .latestWins = parser.isSet("latest-wins"),
                                  .refusal = refusalOf(parser.value("refusal"))});
  const Millis closesAfter(parser.value("closes-after").toInt());
  if (closesAfter > 0ms)
    for (const auto* const kind : {"/live/", "/movie/", "/series/"})
      peers.setFault(kind, {.closesAfter = closesAfter});
  // Live channels are not slowed. `closesAfter` is given once more, so that the fault for films
  // and episodes holds both limits by itself.
  if (const qint64 speed = parser.value("film-speed").toLongLong(); speed > 0)
    for (const auto* const kind : {"/movie/", "/series/"})
      peers.setFault(kind, {.closesAfter = closesAfter, .bytesPerSecond = speed});
  peers.setPlaylistHabits(playlistHabitsNamed(parser.value("playlist").split(',')));
  const QStringList archive = parser.value("archive").split(',');
  peers.setArchiveHabits(
      {.isPaced = archive.contains("paced"), .listsGrow = archive.contains("growing")});
  peers.setFault("/guides/share/", {.delay = 300ms});
  // Splitting an empty value gives one empty part. It is skipped, as a start without this option
  // would otherwise look for a habit without a name and could end in `qFatal`.
  for (const QString& habit : parser.value("panel").split(u',', Qt::SkipEmptyParts))
    if (!adoptHabit(peers, habit)) qFatal("No panel does \"%s\".", qUtf8Printable(habit));
  // The port was already tried while `peers` was made; asking here keeps the announcement from
  // naming an address that does not answer.
  if (!peers.isListening()) {
    std::fputs("That port is taken.\n", stderr);
    return 1;
  }
  // Declared in `main()` itself so that it lives as long as the event loop below, since its
  // address and port are announced.
  CastReceiver chromecast;
  std::puts(announcement(peers, chromecast).constData());
  // Output into a pipe is held back in a buffer, and this program goes on running: without the
  // flush, a process that started it could wait for the line forever.
  std::fflush(stdout);
  return QGuiApplication::exec();
}
