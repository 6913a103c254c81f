#pragma once

#include "base/waiting.h"
#include "store/source.h"

/// How many of an account's connections are in use. A `max` of 0: the panel names no limit.
struct AccountConnections {
  int active = 0;
  int max = 0;

  bool operator==(const AccountConnections&) const = default;
};

/// Reads an account's connection numbers from its panel. Other kinds of sources, a panel that takes
/// more than 4 s and every failure answer none.
namespace ConnectionGuard {

/// One of the program's own streams has closed. Panels go on counting it for a while.
void playbackClosed();

/// The numbers when the account is full. None within 45 s of an own close, and for a `carried`
/// engine, which keeps its line.
QCoro::Task<std::optional<AccountConnections>> check(std::optional<Source> source, bool carried);
QCoro::Task<std::optional<AccountConnections>> load(std::optional<Source> source);
/// Whether another device is watching. `releasedAt` is a time of `Clock::steady`.
QCoro::Task<std::optional<bool>> othersStreaming(std::optional<Source> source,
                                                 std::optional<Millis> releasedAt, bool ownOpen);

/// Tells the `ProviderLine` the account's limit, asking the panel unless it has answered before.
/// For screens that are about to change streams quickly.
void learnLimit(const std::optional<Source>& source);

} // namespace ConnectionGuard
