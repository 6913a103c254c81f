/*
 * Asks an account's panel how many connections it counts, and weighs the answer against what
 * `ProviderLines` knows of our own streams. The tasks all get their numbers from `load`, which
 * keeps one `SingleFlight` per account and leaves the asking to `askPanel`. They differ in what
 * they make of a panel that stays silent.
 */
#include "playback/opening/connection_guard.h"

#include "catalog/catalog.h"
#include "sources/lines/provider_lines.h"

#include <map>

namespace {

constexpr Millis stillCounted = 45s;
constexpr Millis longestAnswer = 4s;

using Asking = SingleFlight<std::optional<AccountConnections>>;

Asking& askingOf(const Source& source) {
  // Never freed. A map keeps its entries in place when others are added, so the returned reference
  // stays valid during a wait.
  static auto* const accounts = new std::map<LineAccount, Asking>;
  return (*accounts)[LineAccount::of(source)];
}

bool closedRecently(const LineAccount& account, Millis before) {
  const auto closedAt = ProviderLines::get().closedAt(account);
  return closedAt && before - *closedAt < stillCounted;
}

QCoro::Task<std::optional<AccountConnections>> askPanel(Source source) {
  const auto answer = co_await Catalog(source).accountInfo();
  if (!answer) co_return std::nullopt;
  // A missing number becomes 0; for `max` that means no limit, and the account then never counts
  // as full.
  const auto number = [&](const char* key) {
    return int(json::integer(json::at(*answer, key)).value_or(0));
  };
  const AccountConnections numbers{
      .active = number("active_cons"), .max = number("max_connections"), .toldAt = Clock::steady()};
  ProviderLines::get().noteLimit(LineAccount::of(source), numbers.max);
  co_return numbers;
}

} // namespace

bool ConnectionGuard::isFullOfOthers(const AccountConnections& numbers,
                                     const LineAccount& account) {
  // With 2 of 2 in use and one stream of ours counted, somebody else has the other. With both
  // ours, or one closed 20 s before, the answer is no.
  return numbers.isFull() && numbers.active > ProviderLines::get().counted(account) &&
         !closedRecently(account, numbers.toldAt);
}

QCoro::Task<std::optional<AccountConnections>> ConnectionGuard::load(std::optional<Source> source) {
  if (!source || !source->describesTitles()) co_return std::nullopt;
  // An answer that comes later still teaches the limit.
  auto asking = askingOf(*source).run([&] { return askPanel(*source); });
  // A timeout and a failed request both end as none.
  co_return (co_await withTimeout(std::move(asking), longestAnswer)).value_or(std::nullopt);
}

QCoro::Task<std::optional<bool>> ConnectionGuard::hasFreeLine(std::optional<Source> source) {
  const auto numbers = (co_await withTimeout(load(source), 2s)).value_or(std::nullopt);
  co_return numbers ? std::optional(!numbers->isFull()) : std::nullopt;
}

QCoro::Task<bool> ConnectionGuard::isTakenByOthers(Source source) {
  const LineAccount account = LineAccount::of(source);
  const auto numbers = (co_await withTimeout(load(source), 2s)).value_or(std::nullopt);
  const auto loss = ProviderLines::get().loss(account);
  // Without numbers, only a line lost as `Taken` speaks for others; any other loss proves nothing.
  if (!numbers) co_return loss == ProviderLines::Loss::Taken;
  // The panel may still count the stream that was cut, but not where it names a free line.
  co_return numbers->isFull() && (loss || isFullOfOthers(*numbers, account));
}

QCoro::Task<std::optional<bool>> ConnectionGuard::othersStreaming(std::optional<Source> source,
                                                                  bool ownOpen) {
  // Checked before asking, since the panel's count couldn't be told from our own closed stream
  // anyway.
  if (!source || (!ownOpen && closedRecently(LineAccount::of(*source), Clock::steady())))
    co_return std::nullopt;
  const auto numbers = co_await load(source);
  if (!numbers) co_return std::nullopt;
  // With our own stream open, it takes 2 connections to show another device; without, 1 is enough.
  co_return numbers->active > (ownOpen ? 1 : 0);
}

void ConnectionGuard::learnLimit(const std::optional<Source>& source) {
  if (source && ProviderLines::get().limit(LineAccount::of(*source)).origin != LineLimit::Known)
    detach(load(source));
}
