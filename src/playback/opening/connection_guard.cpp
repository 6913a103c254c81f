#include "playback/opening/connection_guard.h"

#include "catalog/catalog.h"
#include "playback/engine/provider_line.h"

#include <map>

namespace {

constexpr Millis stillCounted = 45s;
constexpr Millis longestAnswer = 4s;

std::optional<Millis> closedAt;

struct Account {
  SingleFlight<std::optional<AccountConnections>> asking;
  std::optional<int> limit;
};

Account& accountOf(const Source& source) {
  static auto* const accounts = new std::map<QString, Account>;
  return (*accounts)[source.id];
}

bool isRecent(std::optional<Millis> time) { return time && Clock::steady() - *time < stillCounted; }

QCoro::Task<std::optional<AccountConnections>> askPanel(Source source) {
  const auto answer = co_await withTimeout(Catalog(source).accountInfo(), longestAnswer);
  if (!answer || !*answer) co_return std::nullopt;
  const auto number = [&](const char* key) {
    return int(json::integer(json::at(**answer, key)).value_or(0));
  };
  const AccountConnections numbers{.active = number("active_cons"),
                                   .max = number("max_connections")};
  accountOf(source).limit = numbers.max;
  ProviderLine::get().noteLimit(source.url, numbers.max);
  co_return numbers;
}

} // namespace

void ConnectionGuard::playbackClosed() { closedAt = Clock::steady(); }

QCoro::Task<std::optional<AccountConnections>> ConnectionGuard::check(std::optional<Source> source,
                                                                      bool carried) {
  if (carried || isRecent(closedAt)) co_return std::nullopt;
  const auto numbers = co_await load(source);
  co_return numbers && numbers->max >= 1 && numbers->active >= numbers->max ? numbers
                                                                            : std::nullopt;
}

QCoro::Task<std::optional<AccountConnections>> ConnectionGuard::load(std::optional<Source> source) {
  if (!source || !Catalog(*source).isXtream()) co_return std::nullopt;
  co_return co_await accountOf(*source).asking.run([&] { return askPanel(*source); });
}

QCoro::Task<std::optional<bool>> ConnectionGuard::othersStreaming(std::optional<Source> source,
                                                                  std::optional<Millis> releasedAt,
                                                                  bool ownOpen) {
  if (!ownOpen && isRecent(releasedAt)) co_return std::nullopt;
  const auto numbers = co_await load(source);
  if (!numbers) co_return std::nullopt;
  co_return numbers->active > (ownOpen ? 1 : 0);
}

void ConnectionGuard::learnLimit(const std::optional<Source>& source) {
  if (!source) return;
  if (const auto limit = accountOf(*source).limit)
    ProviderLine::get().noteLimit(source->url, *limit);
  else
    detach(load(source));
}
