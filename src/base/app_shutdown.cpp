#include "base/app_shutdown.h"

#include "base/app_log.h"

#include <map>

namespace {

std::map<int, AppShutdown::Step> hooks;
int lastHook = 0;
bool isClosing = false;

QCoro::Task<> attempt(AppShutdown::Step step) {
  try {
    co_await step();
  } catch (const std::exception& error) {
    AppLog::add("err", u"while closing: %1"_qs.arg(error.what()));
  }
}

QCoro::Task<> attemptAll(AppShutdown::Step save) {
  std::vector<QCoro::Task<>> attempts;
  for (const auto& [order, hook] : std::map(hooks)) attempts.push_back(attempt(hook));
  attempts.push_back(attempt(save));
  for (auto& running : attempts) co_await running;
}

} // namespace

std::function<void()> AppShutdown::registerHook(Step hook) {
  hooks[++lastHook] = std::move(hook);
  return [mine = lastHook] { hooks.erase(mine); };
}

bool AppShutdown::closing() { return isClosing; }

void AppShutdown::close(std::function<void()> hide, Step save, std::function<void()> exit) {
  if (std::exchange(isClosing, true)) return;
  const Millis deadline = Clock::steady() + 1200ms;
  hide();
  auto work = attemptAll(std::move(save));
  whenDone(withTimeout(std::move(work), deadline - Clock::steady()), [exit](auto) { exit(); });
}
