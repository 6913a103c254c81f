#pragma once

#include "base/waiting.h"

#include <QString>
#include <map>

class EnginePlayer;

/// The household's connection to each provider, as one resource. Every stream of every engine opens
/// through here: whoever still plays from that provider is stopped first.
///
/// A panel goes on counting a stream for a second after its close. An account that is known to have
/// a single connection therefore waits for that second; any other opens at once, and its engine
/// tries again after the second if it is refused.
class ProviderLine {
public:
  enum class Entry {
    Free,
    Early, ///< the provider may still count the previous stream
  };
  static constexpr Millis grace = 1100ms;

  static ProviderLine& get();

  /// Waits until `engine` may connect to `url`, and makes it the holder unless it is no longer
  /// `wanted`. A `patient` taker never enters early.
  QCoro::Task<Entry> take(EnginePlayer& engine, QString url, std::function<bool()> wanted,
                          bool patient);
  /// The engine's connection is closed. A request that was not served never counted.
  void leave(const EnginePlayer& engine, bool wasServed);

  /// How many streams the account behind this address may have; 0 for any number.
  void noteLimit(const QString& url, int connections);

private:
  struct Line {
    EnginePlayer* holder = nullptr; ///< it leaves before it dies
    QString heldUrl;
    QString closedUrl;
    Millis freeAt{};
    std::optional<int> limit;
  };

  /// By host and port. Entries stay, so a wait may keep a reference.
  std::map<QString, Line> _lines;
};
