#include "sources/lines/provider_lines.h"

#include "base/app_log.h"

#include <algorithm>
#include <climits>
#include <ranges>

namespace {

constexpr Millis lostFor = 2min;
/// A limit that this device has learnt from refusals and cuts may be wrong, for a server in trouble
/// refuses and cuts as well. So it is forgotten, and this device tries one more stream. Where the
/// limit was right, that try ends a picture of the household: each time it is learnt again, it
/// holds twice as long.
constexpr Millis learntFor = 10min;
constexpr int mostDoublings = 4;
/// Instead of a refusal some providers send a clip. After so long it has arrived whole, and this
/// device can tell it from a channel.
constexpr Millis clipIsTold = 1s;
/// A shorter wait for a line is no reason why a picture is late.
constexpr Millis shortWait = 300ms;

/// A Chromecast or another player connects to the provider by itself, and doesn't tell this program
/// when it is refused. The provider may count it beside the same stream that this program has just
/// closed.
bool isElsewhere(LineUse use) { return use == LineUse::Cast || use == LineUse::OtherPlayer; }

void journal(const QString& text) { AppLog::add(u"source"_qs, text); }

void tellLimit(int lines, const QString& from) {
  journal(u"lines of the account: %1, %2"_qs.arg(lines > 0 ? QString::number(lines) : "no limit",
                                                 from));
}

} // namespace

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
  const auto found = _accounts.find(account);
  if (found == _accounts.end()) return {};
  QList<LineClaim> staying;
  for (const auto& entry : found->second.entries)
    if (entry->staysBeside(use)) staying << entry->claim;
  const bool fits = staying.isEmpty() || staying.size() < roomFor(found->second, use);
  return fits ? QList<LineClaim>() : staying;
}

bool ProviderLines::isAwaited(const LineAccount& account, LineUse use) const {
  const auto found = _accounts.find(account);
  return found != _accounts.end() &&
         std::ranges::any_of(found->second.entries, [use](const auto& entry) {
           return !entry->held && entry->claim.use == use;
         });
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
  tellLimit(lines, "says its panel");
  account.forgetTimer.stop();
  settle(account);
  announce();
}

void ProviderLines::learnLimit(Account& account, int lines) {
  account.limit = {LineLimit::Learnt, lines};
  const int doublings = std::min(account.lessons++, mostDoublings);
  const Millis holds = learntFor * (1 << doublings);
  tellLimit(lines, u"learnt for %1 min"_qs.arg(holds / 1min));
  account.forgetTimer.once(holds, [this, &account] {
    account.limit = {};
    settle(account);
    announce();
  });
  announce();
}

void ProviderLines::noteContest(const LineAccount& account) {
  learnLimit(_accounts[account], std::max(int(holders(account).size()) - 1, 1));
}

void ProviderLines::noteLoss(const LineAccount& account, Loss loss) {
  if (loss == Loss::Cut && this->loss(account) == Loss::Taken) return;
  _accounts[account].loss = loss;
  _accounts[account].lostAt = Clock::steady();
}

std::optional<ProviderLines::Loss> ProviderLines::loss(const LineAccount& account) const {
  const auto found = _accounts.find(account);
  const bool isKnown = found != _accounts.end() && Clock::steady() - found->second.lostAt < lostFor;
  return isKnown ? found->second.loss : std::nullopt;
}

bool ProviderLines::isFull(const LineAccount& account) const {
  const auto found = _accounts.find(account);
  if (found == _accounts.end()) return false;
  const Account& known = found->second;
  if (known.limit.origin == LineLimit::Unknown) return known.seemsFull;
  return known.limit.lines > 0 && holders(account).size() >= known.limit.lines;
}

bool ProviderLines::hasLineToSpare(const LineAccount& account) const {
  const auto found = _accounts.find(account);
  if (found == _accounts.end() || found->second.limit.origin != LineLimit::Known) return false;
  const Account& known = found->second;
  const auto used = std::ssize(known.entries) + std::ssize(known.closed);
  return known.limit.lines == 0 || used + 1 < known.limit.lines;
}

int ProviderLines::counted(const LineAccount& account) const {
  const auto found = _accounts.find(account);
  return found == _accounts.end()
             ? 0
             : int(std::ranges::count_if(found->second.entries,
                                         [](const auto& entry) { return entry->counted; }));
}

std::optional<Millis> ProviderLines::closedAt(const LineAccount& account) const {
  const auto found = _accounts.find(account);
  if (found == _accounts.end()) return std::nullopt;
  const bool isClosing = std::ranges::any_of(
      found->second.entries, [](const auto& entry) { return entry->counted && entry->leaving; });
  return isClosing ? Clock::steady() : found->second.closedAt;
}

Millis ProviderLines::echo(const LineAccount& account) const {
  const auto found = _accounts.find(account);
  return found == _accounts.end() ? LineEcho::usual : found->second.echo.enough();
}

/// Whether this stream keeps its line though that taker wants one. One that still waits for its
/// line, but gets it before the taker, counts as well.
bool ProviderLines::Entry::staysBeside(LineUse taker) const {
  return (held ? !leaving : claim.use > taker) && !yieldsTo(claim.use, taker);
}

/// How many lines a taker of that use reckons with, its own included.
int ProviderLines::roomFor(const Account& account, LineUse use) {
  if (account.limit.origin != LineLimit::Unknown)
    return account.limit.lines > 0 ? account.limit.lines : INT_MAX;
  if (use <= LineUse::Preview) return 1;
  if (use == LineUse::Cell) return account.cellLines;
  // A new stream may try whether the account has a line beside those in use, since a refusal shows
  // that it has none. But a Chromecast or another player tells of no refusal: it waits until the
  // viewer is done.
  const auto stays = [use](const auto& entry) {
    return entry->staysBeside(use) && !(isElsewhere(use) && entry->claim.use == LineUse::Viewer);
  };
  return 1 + int(std::ranges::count_if(account.entries, stays));
}

/// The closed stream that the provider must stop counting before it serves the taker, where this
/// program's open streams leave `free` lines. None when there is a line anyway.
const ProviderLines::Closed* ProviderLines::inTheWay(const Account& account, const Entry& taker,
                                                     int free) {
  const bool takesOver =
      !account.refusesSameStream && !taker.heard && !isElsewhere(taker.claim.use);
  for (const Closed& closed : std::views::reverse(account.closed)) {
    if (takesOver && closed.claim.isSameStream(taker.claim)) continue;
    if (--free <= 0) return &closed;
  }
  return nullptr;
}

/// How long ago that stream must have been closed.
Millis ProviderLines::dueAge(const Account& account, const Entry& taker) {
  if (taker.heard) return taker.heard->due();
  const bool mayHaveRoom = account.limit.origin == LineLimit::Unknown && !account.seemsFull;
  // These wait until the provider surely serves them. Nobody watches a download, and a clip that
  // the provider sent instead could pass for the film.
  if (taker.claim.use == LineUse::Cast || taker.claim.use == LineUse::Download)
    return account.echo.safe();
  if (taker.claim.use == LineUse::OtherPlayer)
    return mayHaveRoom ? account.echo.enough() : account.echo.safe();
  return mayHaveRoom ? 0ms : account.echo.due();
}

void ProviderLines::settle(Account& account) {
  const Millis now = Clock::steady();
  std::erase_if(account.closed,
                [now](const Closed& closed) { return now - closed.at >= LineEcho::longest; });

  std::vector<Entry*> waiting;
  for (const auto& entry : account.entries)
    if (!entry->held) waiting.push_back(entry.get());
  std::ranges::stable_sort(waiting, std::greater(), [](const Entry* e) { return e->claim.use; });
  for (Entry* taker : waiting) {
    // One that is blocked for good doesn't hold up the others.
    if (!blockers(taker->claim.account, taker->claim.use).isEmpty()) continue;
    if (!admit(account, *taker)) break;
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

  // After a refusal the taker counts on no free line any more, only on that of the latest closed
  // stream.
  const Closed* const closed =
      taker.claim.connectsLater ? nullptr : inTheWay(account, taker, taker.heard ? 1 : room - held);
  const Millis now = Clock::steady();
  if (closed && now < closed->at + dueAge(account, taker)) {
    account.dueTimer.once(closed->at + dueAge(account, taker) - now,
                          [this, &account] { settle(account); });
    return false;
  }
  taker.inherits = closed != nullptr;
  taker.held = true;
  if (taker.refusals == 0) tellWait(taker);
  taker.granted.resolve(true);
  announce();
  return true;
}

/// Once for each wait, when it is over.
void ProviderLines::tellWait(Entry& entry, const QString& end) {
  const Millis waited = Clock::steady() - entry.waitsSince;
  const int refusals = std::exchange(entry.refusals, 0);
  if (refusals == 0 && waited < shortWait) return;
  const QString refused =
      refusals > 0 ? u", refused %1 times (status %2)"_qs.arg(refusals).arg(entry.refusedWith)
                   : QString();
  journal(u"%1: waited %2 ms for its line"_qs.arg(nameOf(entry.claim.use)).arg(waited.count()) +
          refused + end);
}

void ProviderLines::ask(const std::shared_ptr<Entry>& holder) {
  holder->leaving = true;
  later([holder] {
    if (const auto giveWay = std::exchange(holder->giveWay, {})) giveWay();
  });
}

/// Right after this program has closed a stream, a provider's "not found" may only mean that it has
/// no free line yet.
bool ProviderLines::isTrulyGone(const Entry& entry) {
  const Account& account = _accounts[entry.claim.account];
  if (account.refusesAsGone) return !*account.refusesAsGone;
  if (account.limit.origin != LineLimit::Known) return false;
  const auto held = std::ranges::count_if(account.entries, [](const auto& e) { return e->held; });
  return account.limit.lines == 0 || held + std::ssize(account.closed) <= account.limit.lines;
}

void ProviderLines::noteClosed(Account& account, const Entry& entry) {
  account.closedAt = Clock::steady();
  const bool mayBeFull = account.limit.lines > 0 || account.seemsFull;
  // A stream that was left at once may have been a clip in place of a refusal, and tells nothing,
  // unless the provider is known to refuse with a status.
  const bool isTold = account.refusesAsGone || *account.closedAt - entry.servedAt >= clipIsTold;
  if (entry.served && entry.inherits && entry.age && mayBeFull && isTold)
    account.echo.noteServed(*entry.age);
  account.closed.push_back({entry.claim, *account.closedAt});
}

void ProviderLines::hangUp(Entry& entry) {
  if (std::exchange(entry.counted, false)) noteClosed(_accounts[entry.claim.account], entry);
  if (std::exchange(entry.held, false)) announce();
}

void ProviderLines::release(const std::shared_ptr<Entry>& entry) {
  Account& account = _accounts[entry->claim.account];
  const bool isFruitless = entry->held && !entry->served;
  // A stream that the provider refused to the last has met another device on the line. That tells
  // nothing of how long the provider counts what this device has closed; the refusals of one that
  // was let go before do.
  if (entry->servedClip) {
    account.echo = entry->heard.value_or(account.echo);
    account.echo.noteSeenRefusal(*entry->age);
    account.seemsFull = true;
  } else if (entry->heard && entry->held && !entry->counted) {
    account.seemsFull = false;
  } else if (entry->heard) {
    account.echo = *entry->heard;
  }
  if (!entry->held || entry->refusals > 0) tellWait(*entry, ", in vain");
  hangUp(*entry);
  entry->giveWay = {};
  entry->granted.resolve(false);
  account.entries.remove(entry);
  if (isFruitless && entry->claim.use == LineUse::Cell)
    account.cellLines = std::max(int(holders(entry->claim.account).size()), 1);
  settle(account);
}

void ProviderLines::noteAsked(Entry& entry) {
  Account& account = _accounts[entry.claim.account];
  if (std::exchange(entry.counted, true)) noteClosed(account, entry);
  entry.served = false;
  entry.servedClip = false;
  entry.age.reset();
  if (account.closed.empty()) return;
  const Millis age = Clock::steady() - account.closed.back().at;
  if (age < LineEcho::longest) entry.age = age;
}

void ProviderLines::noteServed(Entry& entry) {
  Account& account = _accounts[entry.claim.account];
  entry.served = true;
  entry.servedAt = Clock::steady();
  if (entry.refusals > 0) tellWait(entry);
  if (entry.claim.use == LineUse::Viewer) account.loss.reset();
  // A provider that refuses with clips may have served another one: there only the end tells.
  if (entry.heard && !entry.heard->wasSeen()) learn(account, entry);
  if (!account.refusesSameStream)
    std::erase_if(account.closed,
                  [&](const Closed& closed) { return closed.claim.isSameStream(entry.claim); });
}

/// The provider has refused this stream while it still counted a closed one, and served it
/// afterwards: so this program's streams use all lines of the account.
void ProviderLines::learn(Account& account, Entry& entry) {
  account.echo = *std::exchange(entry.heard, std::nullopt);
  if (!account.closed.empty() && std::ranges::all_of(account.closed, [&](const Closed& closed) {
        return closed.claim.isSameStream(entry.claim);
      }))
    account.refusesSameStream = true;
  account.refusesAsGone = saysGone(entry.refusedWith);
  if (account.limit.lines > 0) return;
  const auto held = std::ranges::count_if(account.entries, [](const auto& e) { return e->held; });
  learnLimit(account, int(held));
}

void ProviderLines::retry(Entry& entry, int status) {
  Account& account = _accounts[entry.claim.account];
  if (!entry.heard) entry.heard = account.echo;
  if (entry.servedClip)
    entry.heard->noteSeenRefusal(*entry.age);
  else
    entry.heard->noteRefused(*entry.age);
  entry.refusedWith = status;
  if (entry.refusals++ == 0) entry.waitsSince = Clock::steady();
  account.seemsFull = true;
  entry.counted = false;
  hangUp(entry);
  entry.granted = {};
  settle(account);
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

void LineLease::noteAsked() {
  if (isHeld()) ProviderLines::get().noteAsked(*_entry);
}

void LineLease::noteServed() {
  if (isHeld() && !_entry->served) ProviderLines::get().noteServed(*_entry);
}

void LineLease::noteRefused() {
  if (_entry) _entry->counted = false;
}

void LineLease::noteClip() {
  if (!mayBeClip()) return;
  noteRefused();
  _entry->served = false;
  _entry->servedClip = true;
}

bool LineLease::mayHearEcho(int status) const {
  if (!isHeld() || _entry->served || !_entry->age) return false;
  return !ProviderLines::saysGone(status) || !ProviderLines::get().isTrulyGone(*_entry);
}

bool LineLease::tryAgain(int status) {
  const bool isEcho = mayHearEcho(status) && !_entry->leaving;
  if (isEcho) ProviderLines::get().retry(*_entry, status);
  return isEcho;
}

void LineLease::noteLeaving() {
  if (!isHeld()) return reset();
  _entry->leaving = true;
  _entry->giveWay = {};
}

void LineLease::reset() {
  if (const auto entry = std::exchange(_entry, nullptr)) ProviderLines::get().release(entry);
}
