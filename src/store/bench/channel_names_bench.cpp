// How long it takes to find a channel by its name among 20,000, from nothing, as the live section
// does it for a long list while the interface goes on.

#include "store/channel_names.h"
#include "support/measuring.h"

int main(int argc, char** argv) {
  Benchmark benchmark(argc, argv);
  const QStringList patterns{"FR| CINÉMA+ %1 FHD", "DE: Kanal %1 HD", "┃ES┃ Deportes %1 ᴴᴰ",
                             "UK | Sports Main Event %1"};
  QList<MediaItem> channels;
  for (int number = 0; number < 20'000; ++number)
    channels << MediaItem{.kind = MediaKind::live,
                          .id = QString::number(number),
                          .name = patterns[number % 4].arg(number / 4)};
  Times prepared;
  for (int round = 0; round < 9; ++round)
    prepared.push_back(millisecondsOf([&] { ChannelNames(channels, {}); }));
  report("names made ready", median(prepared), "ms", 100);

  const ChannelNames names(channels, {});
  for (const QString query : {"cinema plus 7", "sports", "e"}) {
    Times found;
    for (int round = 0; round < 9; ++round)
      found.push_back(
          millisecondsOf([&] { require(!names.find(query).isEmpty(), "finding channels"); }));
    report(qPrintable(query), median(found), "ms", 50);
  }
  benchmark.finish();
}
