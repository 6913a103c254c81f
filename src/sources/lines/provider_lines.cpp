#include "sources/lines/provider_lines.h"

#include <algorithm>
#include <climits>

ProviderLines& ProviderLines::get() {
  // Never destroyed: a holder may let go while the process ends.
  static auto* const lines = new ProviderLines;
  return *lines;
}

LineLease ProviderLines::request(const LineClaim& claim, std::function<void()> giveWay) {
  Account& account = _accounts[claim.account];
  LineLease lease(account.entries.emplace_back(new Entry{claim, std::move(giveWay)}));
  settle(account);
  return lease;
}

QList<LineClaim> ProviderLines::holders(const LineAccount& account) const {
  QList<LineClaim> claims;
  if (const auto found = _accounts.find(account); found != _accounts.end())
    for (const auto& entry : found->second.entries)
      if (entry->held && !entry->leaving) claims << entry->claim;
  return claims;
}

QList<LineClaim> ProviderLines::blockers(const LineAccount& account, LineUse use) const {
  auto staying = holders(account);
  staying.removeIf([use](const LineClaim& holder) { return yieldsTo(holder.use, use); });
  const bool fits = staying.isEmpty() || staying.size() < roomFor(_accounts.at(account), use);
  return fits ? QList<LineClaim>() : staying;
}

bool ProviderLines::askToGiveWay(const LineAccount& account, LineUse use) {
  const auto& entries = _accounts[account].entries;
  const auto latest = std::find_if(entries.rbegin(), entries.rend(), [use](const auto& entry) {
    return entry->held && !entry->leaving && entry->claim.use == use;
  });
  if (latest == entries.rend()) return false;
  ask(*latest);
  return true;
}

void ProviderLines::letCellTry(const LineAccount& account) {
  _accounts[account].cellLines = int(holders(account).size()) + 1;
}

LineLimit ProviderLines::limit(const LineAccount& account) const {
  const auto found = _accounts.find(account);
  return found == _accounts.end() ? LineLimit() : found->second.limit;
}

void ProviderLines::noteLimit(const LineAccount& key, int lines) {
  Account& account = _accounts[key];
  const LineLimit known{LineLimit::Known, std::max(lines, 0)};
  const bool saysNothingNew = lines <= 0 && account.limit.origin == LineLimit::Learnt;
  if (saysNothingNew || account.limit == known) return;
  account.limit = known;
  settle(account);
  announce();
}

void ProviderLines::noteContest(const LineAccount& account) {
  const int lines = std::max(int(holders(account).size()) - 1, 1);
  _accounts[account].limit = {LineLimit::Learnt, lines};
  announce();
}

std::optional<Millis> ProviderLines::closedAt(const LineAccount& account) const {
  const auto found = _accounts.find(account);
  if (found == _accounts.end()) return std::nullopt;
  const bool isClosing = std::ranges::any_of(
      found->second.entries, [](const auto& entry) { return entry->served && entry->leaving; });
  return isClosing ? Clock::steady() : found->second.closedAt;
}

/// How many lines a taker of that use reckons with, its own included.
int ProviderLines::roomFor(const Account& account, LineUse use) {
  if (account.limit.origin != LineLimit::Unknown)
    return account.limit.lines > 0 ? account.limit.lines : INT_MAX;
  if (use <= LineUse::Preview) return 1;
  if (use == LineUse::Cell) return account.cellLines;
  return 1 + int(std::ranges::count_if(account.entries, [use](const auto& entry) {
           return entry->held && !entry->leaving && !yieldsTo(entry->claim.use, use);
         }));
}

void ProviderLines::settle(Account& account) {
  const Millis now = Clock::steady();
  std::erase_if(account.closed, [now](const Closed& closed) { return now - closed.at >= grace; });

  std::vector<Entry*> waiting;
  for (const auto& entry : account.entries)
    if (!entry->held) waiting.push_back(entry.get());
  std::ranges::stable_sort(waiting, std::greater(), [](const Entry* e) { return e->claim.use; });
  for (Entry* taker : waiting) {
    // One that is blocked for good doesn't hold up the others.
    if (!blockers(taker->claim.account, taker->claim.use).isEmpty()) continue;
    if (admit(account, *taker)) continue;
    if (!account.closed.empty())
      account.graceTimer.once(account.closed.front().at + grace - now,
                              [this, &account] { settle(account); });
    break;
  }
}

/// Grants the line, or sets about freeing one.
bool ProviderLines::admit(Account& account, Entry& taker) {
  const int room = roomFor(account, taker.claim.use);
  int held = 0;
  int staying = 0;
  std::shared_ptr<Entry> least;
  for (const auto& entry : account.entries) {
    held += entry->held;
    if (!entry->held || entry->leaving) continue;
    ++staying;
    const bool isLess = !least || entry->claim.use <= least->claim.use;
    if (isLess && yieldsTo(entry->claim.use, taker.claim.use)) least = entry;
  }
  if (staying >= room && least) ask(least);
  if (held >= room) return false;

  const auto own = std::ranges::find(account.closed, taker.claim.stream, &Closed::stream);
  const int stillCounted =
      taker.claim.connectsLater ? 0 : int(account.closed.size()) - (own != account.closed.end());
  const bool isSure = account.limit.origin != LineLimit::Unknown;
  if (stillCounted > 0 && (taker.refusedEarly || (isSure && held + stillCounted >= room)))
    return false;

  if (own != account.closed.end()) account.closed.erase(own);
  taker.held = true;
  taker.early = stillCounted > 0;
  taker.granted.resolve(true);
  announce();
  return true;
}

void ProviderLines::ask(const std::shared_ptr<Entry>& holder) {
  holder->leaving = true;
  later([holder] {
    if (const auto giveWay = std::exchange(holder->giveWay, {})) giveWay();
  });
}

void ProviderLines::hangUp(Entry& entry) {
  if (std::exchange(entry.served, false)) {
    Account& account = _accounts[entry.claim.account];
    account.closedAt = Clock::steady();
    account.closed.push_back({entry.claim.stream, *account.closedAt});
  }
  if (std::exchange(entry.held, false)) announce();
}

void ProviderLines::release(const std::shared_ptr<Entry>& entry) {
  Account& account = _accounts[entry->claim.account];
  const bool isFruitless = entry->held && !entry->served;
  hangUp(*entry);
  entry->giveWay = {};
  entry->granted.resolve(false);
  account.entries.remove(entry);
  if (isFruitless && entry->claim.use == LineUse::Cell)
    account.cellLines = std::max(int(holders(entry->claim.account).size()), 1);
  settle(account);
}

/// It was refused while a closed stream still counted, and served afterwards: the lines are full.
void ProviderLines::learnFrom(const Entry& entry) {
  Account& account = _accounts[entry.claim.account];
  if (account.limit.lines > 0) return;
  const auto held = std::ranges::count_if(account.entries, [](const auto& e) { return e->held; });
  account.limit = {LineLimit::Learnt, int(held)};
  announce();
}

void ProviderLines::announce() {
  later([this] { emit changed(); });
}

LineLease& LineLease::operator=(LineLease&& other) noexcept {
  if (this == &other) return *this;
  reset();
  _entry = std::move(other._entry);
  return *this;
}

Pending<bool> LineLease::granted() const {
  if (_entry) return _entry->granted;
  const Pending<bool> never;
  never.resolve(false);
  return never;
}

void LineLease::noteServed() {
  if (!isHeld()) return;
  _entry->served = true;
  _entry->early = false;
  if (std::exchange(_entry->refusedEarly, false)) ProviderLines::get().learnFrom(*_entry);
}

void LineLease::waitOutGrace() {
  if (!isHeld()) return;
  ProviderLines& lines = ProviderLines::get();
  lines.hangUp(*_entry);
  _entry->refusedEarly = true;
  _entry->granted = {};
  lines.settle(lines._accounts[_entry->claim.account]);
}

void LineLease::noteLeaving() {
  if (!isHeld()) return reset();
  _entry->leaving = true;
  _entry->giveWay = {};
}

void LineLease::reset() {
  if (const auto entry = std::exchange(_entry, nullptr)) ProviderLines::get().release(entry);
}
