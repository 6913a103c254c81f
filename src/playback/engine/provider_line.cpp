/*
 * Gives each provider's line to one engine at a time. `take` stops the holder, waits out the grace
 * time where it must, and records the new holder; `leave` clears it and starts the grace time if
 * the stream was served.
 */
#include "playback/engine/provider_line.h"

#include "playback/engine/engine_player.h"

#include <QUrl>

namespace {

QString providerOf(const QString& url) {
  const QUrl parsed(url);
  return u"%1:%2"_qs.arg(parsed.host()).arg(parsed.port(parsed.scheme() == u"https" ? 443 : 80));
}

} // namespace

ProviderLine& ProviderLine::get() {
  // Never destroyed: an engine may leave while the process ends.
  static auto* const lines = new ProviderLine;
  return *lines;
}

QCoro::Task<ProviderLine::Entry> ProviderLine::take(EnginePlayer& engine, QString url,
                                                    std::function<bool()> wanted, bool patient) {
  Line& line = _lines[providerOf(url)];
  while (wanted()) {
    if (line.holder) {
      co_await line.holder->stop();
      // Others may have run during the wait, so `wanted`, the holder and the time are all checked
      // again.
      continue;
    }
    // The same stream takes over its old line at once.
    const Millis stillCounted = url == line.closedUrl ? 0ms : line.freeAt - Clock::steady();
    // A limit that was never noted doesn't equal 1, so an impatient taker enters early.
    if (stillCounted > 0ms && (patient || line.limit == 1)) {
      co_await delay(stillCounted);
      continue;
    }
    line.holder = &engine;
    line.heldUrl = url;
    co_return stillCounted > 0ms ? Entry::Early : Entry::Free;
  }
  co_return Entry::Free;
}

void ProviderLine::leave(const EnginePlayer& engine, bool wasServed) {
  for (auto& [provider, line] : _lines) {
    if (line.holder != &engine) continue;
    line.holder = nullptr;
    if (!wasServed) continue;
    line.closedUrl = line.heldUrl;
    // Closed at 5000 ms, the line is free at 6100; a patient taker of another address at 5400
    // waits 700 ms.
    line.freeAt = Clock::steady() + grace;
  }
}

void ProviderLine::noteLimit(const QString& url, int connections) {
  _lines[providerOf(url)].limit = connections;
}
