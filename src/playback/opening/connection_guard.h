#pragma once

#include "base/waiting.h"
#include "sources/lines/line_claim.h"
#include "store/source.h"

/// How many of an account's connections are in use. A `max` of 0: the panel names no limit.
struct AccountConnections {
  int active = 0;
  int max = 0;
  Millis toldAt{}; ///< on `Clock::steady`

  bool isFull() const { return max >= 1 && active >= max; }
  bool operator==(const AccountConnections&) const = default;
};

/// Reads an account's connection numbers from its panel. Other kinds of sources, a panel that takes
/// more than 4 s and every failure answer none.
namespace ConnectionGuard {

/// Whether other screens fill the account: the panel counts more than our own streams explain, be
/// they open or closed less than 45 s before. While one of ours connects, nobody can tell.
bool isFullOfOthers(const AccountConnections& numbers, const LineAccount& account);
QCoro::Task<std::optional<AccountConnections>> load(std::optional<Source> source);
/// Whether the panel names a line that nobody uses; none where it says nothing within 2 s.
QCoro::Task<std::optional<bool>> hasFreeLine(std::optional<Source> source);
/// Whether what starts by itself would take the line of somebody who watches elsewhere: the panel
/// says so, or it says nothing within 2 s and one of our streams has just lost its line.
QCoro::Task<bool> isTakenByOthers(Source source);
/// Whether another device is watching. `ownOpen`: one of the connections is the caller's. Without
/// it, none within 45 s of an own close, which panels go on counting for a while.
QCoro::Task<std::optional<bool>> othersStreaming(std::optional<Source> source, bool ownOpen);

/// Has the panel tell `ProviderLines` the account's limit, unless it has before.
/// For screens that are about to change streams quickly.
void learnLimit(const std::optional<Source>& source);

} // namespace ConnectionGuard
