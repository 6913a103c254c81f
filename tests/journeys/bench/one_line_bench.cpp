// Changes the channel at random moments on accounts with one line, as viewers do: the way from the
// last press to a moving picture, beside a bare libmpv core that is started the moment the provider
// would take it. No error and no warning may show, whatever the provider answers while its line is
// taken; a clip that says so may show once.

#include "journeys/bench/playing.h"
#include "journeys/harness/journey.h"
#include "player/testing/watching.h"

#include <QTest>
#include <random>

namespace {

constexpr int pressesInARow = 5;

struct Subscription {
  Source source;
  Account account;
  bool isStrict;
  Millis freedAfter;
  Refusal refusal = Refusal::Forbidden;
};

const char* nameOf(Refusal refusal) {
  switch (refusal) {
  case Refusal::Forbidden: return "403";
  case Refusal::NotFound: return "404";
  case Refusal::Nothing: return "an empty answer";
  case Refusal::Clip: return "a clip";
  case Refusal::WholeClip: return "a clip with its length";
  case Refusal::SlowClip: return "a clip at its own pace";
  case Refusal::LongClip: return "a long clip";
  case Refusal::Words: return "a few words";
  }
  return "";
}

QString nameOf(const Subscription& provider) {
  return u"%1, one line, %2, freed after %3 ms, refuses with %4"_qs.arg(
      sourceTypeName(provider.source.type), provider.isStrict ? "strict" : "lenient",
      QString::number(provider.freedAfter.count()), nameOf(provider.refusal));
}

bool showsRefusal() { return onScreen().engine()->videoSize().height() == Peers::refusalHeight; }

/// What a viewer must never see while nobody else watches.
struct Alarms {
  Alarms() {
    _looks.callOnTimeout([this] {
      if (!openedPlayer()) return;
      errors.look(onScreen().hasFailed() || !onScreen().connectionsFullText().isEmpty());
      clips.look(showsRefusal());
    });
    _looks.start(10ms);
  }
  struct Alarm {
    void look(bool shows) { count += !std::exchange(isShown, shows) && shows; }
    int count = 0;
    bool isShown = false;
  };
  Alarm errors;
  Alarm clips;

private:
  QTimer _looks;
};

Millis randomGap() {
  static std::mt19937 random(1);
  return Millis(std::uniform_int_distribution(300, 3000)(random));
}

/// Until the picture of the channel that the presses have reached moves. One that comes while the
/// old stream closes is ignored, so they are not counted.
double zap(Journey& tv) {
  QElapsedTimer timer;
  for (int press = 0; press < pressesInARow; ++press) {
    if (press > 0) idle(randomGap());
    timer.start();
    QTest::keyClick(&tv.window(), Qt::Key_Down);
  }
  const auto isThere = [] {
    return openedPlayer()->session()->zapping()->label().isEmpty() && onScreen().isAccepted() &&
           onScreen().isOpened() && onScreen().position() > 0 && !showsRefusal();
  };
  return waitUntil(isThere, 20s) ? drawnAt(tv.window(), timer) : elapsedOf(timer);
}

void watch(Journey& tv, const Subscription& provider, int rounds, double bare) {
  Store::get().sources().select(provider.source.id);
  tv.peers.setConnectionLimit(provider.account, 1);
  tv.peers.setLineHabits(provider.account, {.freedAfter = provider.freedAfter,
                                            .countsConnections = provider.isStrict,
                                            .countLag = 1s,
                                            .refusal = provider.refusal});
  const int refusedBefore = tv.peers.refusedStreams(provider.account);
  const auto channels = firstCategory(MediaKind::live);
  PlayRequest first = requestToPlay(channels.first());
  first.zapList = channels;
  detach(openPlayer(first));
  std::ignore = waitUntil([] { return onScreen().isOpened(); }, 20s);

  const Alarms alarms;
  Times times;
  for (int round = 0; round < rounds; ++round) times.push_back(zap(tv));

  std::printf("\n%s\n", qPrintable(nameOf(provider)));
  const double floor = double(provider.freedAfter.count()) + bare;
  report("last press until the picture moves", median(times), "ms");
  const bool mayBeSeen = provider.refusal == Refusal::Clip; // so that nobody tries his luck
  report("  beside the bare core", median(times) / floor, "x",
         mayBeSeen ? std::nullopt : std::optional(1.2));
  report("errors and warnings", alarms.errors.count, "", 0);
  report("clips in place of a channel", alarms.clips.count, "", 1);
  report("refused tries for each press",
         double(tv.peers.refusedStreams(provider.account) - refusedBefore) /
             (rounds * pressesInARow),
         "");
  closePlayer();
}

/// What the program learns of one of them says nothing about the others.
Source asOwnSubscription(Source source, const QString& name) {
  source.id += name;
  source.url.replace(u"://"_qs, u"://%1@"_qs.arg(name));
  return source;
}

} // namespace

/// The arguments: how often the presses come to a rest on each provider (12 for 60 presses), and a
/// piece of the headlines of those to try: "empty".
int main(int argc, char** argv) {
  qputenv("QSG_RENDER_LOOP", "threaded"); // as with a graphics card
  Benchmark benchmark(argc, argv);
  const int rounds = argc > 1 ? std::atoi(argv[1]) : 3;
  const QString wanted = QString::fromUtf8(argc > 2 ? argv[2] : "");

  Journey tv({.liveHeadStart = 0});
  const Subscription known[]{
      {.source = sourceOf(tv.peers.panel(Account::OneConnection)),
       .account = Account::OneConnection},
      {.source = sourceOf(tv.peers.portal()), .account = Account::Portal},
      {.source = sourceOf(tv.peers.playlist()), .account = Account::Playlist},
  };
  QList<Subscription> providers;
  for (const Millis freedAfter : {300ms, 1500ms})
    for (const bool isStrict : {false, true})
      for (const Subscription& one : {known[0], known[1]})
        providers.append({one.source, one.account, isStrict, freedAfter});
  for (const Refusal refusal : {Refusal::NotFound, Refusal::Nothing, Refusal::Clip})
    for (const Subscription& one : known)
      providers.append({asOwnSubscription(one.source, u"r%1"_qs.arg(int(refusal))), one.account,
                        false, 1500ms, refusal});
  QList<Source> sources;
  for (const Subscription& provider : providers)
    if (!sources.contains(provider.source)) sources.append(provider.source);
  tv.moveIn({.sources = sources});
  tv.start();
  Clock::advance(2min); // what the program puts off after its start is not the player's
  idle(3s);

  BareCore core;
  Times bare;
  for (int channel = 0; channel < 5; ++channel)
    bare.push_back(core.timeToPicture(tv.peers.liveUrl(channel)));
  report("first picture of a channel, bare core", median(bare), "ms");

  for (const Subscription& provider : providers)
    if (nameOf(provider).contains(wanted)) watch(tv, provider, rounds, median(bare));
  benchmark.finish();
}
