// How fast the relay passes bytes, from its pieces and from the provider, beside a direct read; and
// the memory that takes.

#include "base/http.h"
#include "peers/peers.h"
#include "relay/testing/relay_ready.h"
#include "store/store.h"
#include "support/measuring.h"

namespace {

constexpr qint64 filmBytes = 512 * MiB;
constexpr int rounds = 25;

/// In MB/s, for the file's second half.
double speedOf(const QString& url) {
  const HttpRequest request{
      .url = url,
      .headers = {{"Range", "bytes=" + QByteArray::number(filmBytes / 2) + '-'}},
      .timeout = 0ms};
  qint64 received = 0;
  const double time = millisecondsOf([&] {
    HttpStream stream(request);
    while (const auto size = answerOf(stream.read()).size()) received += size;
  });
  require(received == filmBytes / 2, "bytes were lost");
  return double(received) / 1e3 / time;
}

} // namespace

int main(int argc, char** argv) {
  Benchmark benchmark(argc, argv);
  wait(Store::get().init());
  makeRelayReady();
  Peers peers;
  const QByteArray film(filmBytes, 'x');
  const QString piped = peers.serve("/piped.mkv", film);
  const QString stored = peers.serve("/stored.mkv", film);
  storeInRelay(piped, 0, 4 * MiB);
  storeInRelay(stored, filmBytes / 2, filmBytes / 2);

  Times direct, fromProvider, fromPieces;
  Relay& relay = Relay::get();
  const double growth = peakGrowthOf([&] {
    for (int round = 0; round < rounds; ++round) {
      direct.push_back(speedOf(piped));
      fromProvider.push_back(speedOf(relay.localUrlFor(piped)));
      fromPieces.push_back(speedOf(relay.localUrlFor(stored)));
    }
  });
  report("direct read", median(direct), "MB/s");
  report("  through the relay, from the provider: time", median(direct) / median(fromProvider), "x",
         1.25);
  report("  through the relay, from its pieces: time", median(direct) / median(fromPieces), "x",
         1.25);
  report("memory", growth, "MB", 20);
  benchmark.finish();
}
