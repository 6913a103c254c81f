#include "playback/recovery/stream_judge.h"

#include "base/address.h"
#include "base/app_log.h"
#include "playback/opening/connection_guard.h"
#include "playback/recovery/network_wait.h"
#include "sources/lines/provider_lines.h"
#include "store/store.h"

#include <map>

namespace {

/// Another device that has lost its line to this one asks for it again, and the provider then cuts
/// this device's new stream: so soon after its start, even if the other device rests first. Few
/// servers close a stream that early by themselves.
constexpr Millis rivalCutsWithin = 4s;
/// A stream in pieces has no connection to cut: the provider refuses its next pieces instead. The
/// other device comes back later there, since it first plays the pieces that it has.
constexpr Millis rivalRefusesWithin = 20s;
/// Where one stream of this device has cut another, the two may learn of it so far apart.
constexpr Millis latestNews = 500ms;
/// A stream that begins so much later than it was to be taken up has nothing to do with the cut
/// before.
constexpr Millis longestRow = 3min;
/// This device rests only from the second cut on: the first may be a mere hiccup, which the viewer
/// needn't notice.
constexpr Millis restAfterQuickCut = 2s;
/// For a preview or a download of this device, which nobody waits for. Another device may just have
/// taken its line back. If this one cut it again within `rivalCutsWithin`, the other device would
/// give the line up, though somebody watches there.
constexpr Millis restInBackground = rivalCutsWithin + restAfterQuickCut;
/// So long this device leaves the line to another one before it asks for it again by itself.
constexpr Millis restBesideRival = 2min;
/// Without a panel that names free lines, this device must ask for the stream to learn whether the
/// other device is done, and each time the provider cuts the other one's picture. So it asks ever
/// more rarely.
constexpr Millis longestRestBesideRival = 30min;
/// A server that closes each time after the same number of bytes does so by habit. A smaller number
/// may be the same by chance.
constexpr qint64 leastHabit = 256 * 1024;
/// Before they are over no refusal is final, whatever its status: while another device has the
/// line, some providers say that there is no such stream.
constexpr std::array<Millis, 5> restsAfterRefusal{2s, 5s, 10s, 20s, 30s};

/// Nobody waits for a download or a preview. They leave the line to another device at once: if they
/// went on taking it back, the viewer there would be the first to lose it for good.
bool isBackground(LineUse use) { return use <= LineUse::Preview; }

/// The pauses after which this device asks whether the other one is done. A recording asks sooner,
/// since it misses its programme meanwhile.
RetryPauses looksOf(LineUse use) {
  return use == LineUse::Recording ? RetryPauses(15s, restBesideRival)
                                   : RetryPauses(restBesideRival, longestRestBesideRival);
}

/// So many quick cuts in a row may still be hiccups. Where the provider has refused the next
/// pieces, another device is more likely.
int mostCuts(LineUse use, bool isRefused) { return isBackground(use) || isRefused ? 1 : 2; }

constexpr Millis toldAgainAfter = 3min;

QString nameOf(StreamEnd end) {
  static const QString names[] = {"hiccup",     "habit of the server", "refusal",
                                  "own stream", "another device",      "gone"};
  return names[size_t(end)];
}

std::optional<Source> sourceOf(const LineAccount& account) {
  for (const Source& source : Store::get().sources().all())
    if (LineAccount::of(source) == account) return source;
  return std::nullopt;
}

/// Where the stream comes from, as far as it is known.
QString serverOf(const LineClaim& claim) {
  if (Address::isHttp(claim.stream)) return claim.stream;
  const auto source = sourceOf(claim.account);
  return source && Address::isHttp(source->url) ? source->url : QString();
}

} // namespace

struct StreamJudge::Ledger {
  static std::shared_ptr<Ledger> of(const LineAccount& account) {
    static auto* const ledgers = new std::map<LineAccount, std::weak_ptr<Ledger>>;
    auto& known = (*ledgers)[account];
    auto ledger = known.lock();
    if (!ledger) known = ledger = std::make_shared<Ledger>();
    return ledger;
  }
  /// Where a server cuts or refuses every few seconds for hours, the same decision is told again
  /// only after a while.
  void tell(LineUse use, const QString& what, int status, const Verdict& verdict) {
    const Millis now = Clock::steady();
    const auto [last, isNew] = toldAt.try_emplace({use, status, verdict.why, verdict.rest}, now);
    if (!isNew && verdict.why != StreamEnd::Hiccup && now - last->second < toldAgainAfter) return;
    last->second = now;
    const QString answer = status > 0 ? u" (status %1)"_qs.arg(status) : QString();
    AppLog::add(u"playback"_qs,
                u"%1: %2: %3, rest %4 ms"_qs.arg(nameOf(use), what + answer, nameOf(verdict.why))
                    .arg(verdict.rest.count()));
  }

  std::map<const StreamJudge*, Cut> cuts;
  std::map<std::tuple<LineUse, int, StreamEnd, Millis>, Millis> toldAt;
};

bool StreamJudge::isClip(double seconds, double known) {
  constexpr double roughly = 60; // providers tell lengths in minutes, and some say too many
  return seconds * 1000 < double(longestClip.count()) ||
         (seconds < shortestTitle && known > std::max(seconds + roughly, 2 * std::ceil(seconds)));
}

StreamJudge::StreamJudge(LineClaim claim)
    : _claim(std::move(claim)), _ledger(Ledger::of(_claim.account)), _beganAt(Clock::steady()),
      _looks(looksOf(_claim.use)) {}

StreamJudge::~StreamJudge() { _ledger->cuts.erase(this); }

void StreamJudge::reset() {
  _beganAt = Clock::steady();
  _cuts = _refusals = 0;
}

QCoro::Task<StreamJudge::Verdict> StreamJudge::judgeStart() {
  const LineAccount account = _claim.account;
  const LineUse use = _claim.use;
  const auto ledger = _ledger;
  const auto source = sourceOf(account);
  const bool isTaken = source ? co_await ConnectionGuard::isTakenByOthers(*source)
                              : ProviderLines::get().isTaken(account);
  if (!isTaken) co_return Verdict{};
  const Verdict verdict{StreamEnd::Rival, restBesideRival};
  ledger->tell(use, u"not begun"_qs, 0, verdict);
  co_return verdict;
}

QCoro::Task<StreamJudge::Verdict> StreamJudge::judge(StreamReport report) {
  const LineUse use = _claim.use;
  const auto ledger = _ledger;
  const bool isCut = report.bytes > 0;
  const Verdict verdict = isCut ? co_await judgeCut(report) : co_await judgeRefusal(report.status);
  const QString what = isCut ? u"cut after %1 ms"_qs.arg(report.lasted.count()) : u"no stream"_qs;
  ledger->tell(use, what, report.status, verdict);
  co_return verdict;
}

QCoro::Task<StreamJudge::Verdict> StreamJudge::judgeCut(StreamReport report) {
  const Millis now = Clock::steady();
  Cut& latest = _ledger->cuts[this];
  const bool isRefused = report.status > 0;
  const bool isFirst = _cuts == 0 || now - report.lasted > latest.takenUpAt + longestRow;
  const bool hasHabit = isHabit(report);
  _refusals = 0;
  _lastCarried = report.bytes;
  latest = {now, now};
  // A preview isn't taken up, so this device never learns whether another one has cut it. With all
  // other streams the next cuts tell.
  if (_claim.use == LineUse::Preview)
    ProviderLines::get().noteLoss(_claim.account, ProviderLines::Loss::Cut);
  const bool isQuick = report.lasted < (isRefused ? rivalRefusesWithin : rivalCutsWithin);
  if (isFirst || !isQuick) {
    _cuts = 1;
    _firstCarried = report.bytes;
    _looks.reset();
    const Millis rest = isQuick && isBackground(_claim.use) ? restInBackground : 0ms;
    latest.takenUpAt += rest;
    co_return {isFirst ? StreamEnd::Hiccup : StreamEnd::Habit, rest};
  }
  // A channel that is off the air sends the same few seconds each time: there is no hurry.
  if (hasHabit) co_return {StreamEnd::Habit, report.isLive ? restAfterQuickCut : 0ms};

  latest.takenUpAt += restAfterQuickCut;
  if (++_cuts <= mostCuts(_claim.use, isRefused)) co_return {StreamEnd::Hiccup, restAfterQuickCut};
  if (const auto* const other = opponent(now - report.lasted)) {
    if (!isBehind(*other)) co_return {StreamEnd::Hiccup, restAfterQuickCut};
    ProviderLines::get().noteContest(_claim.account);
    co_return {StreamEnd::Ours};
  }
  const LineAccount account = _claim.account;
  const Millis look = _looks.next();
  latest.takenUpAt = now + look;
  const bool isWatched = _claim.use != LineUse::Download && _claim.use != LineUse::Recording;
  const QString server = serverOf(_claim);
  auto hasFreeLine = co_await ConnectionGuard::hasFreeLine(sourceOf(account));
  if (hasFreeLine.value_or(false)) co_return {StreamEnd::Habit, restAfterQuickCut};
  if (!isWatched && hasFreeLine) { // the panel may still count the stream that was cut
    co_await delay(LineEcho::longest);
    hasFreeLine = co_await ConnectionGuard::hasFreeLine(sourceOf(account));
    if (hasFreeLine.value_or(false)) co_return {StreamEnd::Habit};
  }
  // It is no other device if the provider itself has just gone away: its streams end as quickly.
  if (!isWatched && !hasFreeLine && !server.isEmpty() &&
      !co_await NetworkWait::takesConnections(server))
    co_return {StreamEnd::Refusal, restsAfterRefusal.front()};
  ProviderLines::get().noteLoss(account, ProviderLines::Loss::Taken);
  co_return {StreamEnd::Rival, hasFreeLine ? restBesideRival : look};
}

/// Whether the server closes each time after the same number of bytes. A film is compared with its
/// first cut alone: where another device takes the line back, the later cuts may come after equally
/// many bytes, namely those that were on their way.
bool StreamJudge::isHabit(const StreamReport& report) const {
  return _cuts > 0 && report.bytes >= leastHabit &&
         (report.bytes == _firstCarried || (report.isLive && report.bytes == _lastCarried));
}

/// Another stream of this program that was cut when this one began, and had begun anew when this
/// one was cut.
const StreamJudge* StreamJudge::opponent(Millis beganAt) const {
  const auto found = std::ranges::find_if(_ledger->cuts, [&](const auto& entry) {
    const auto& [whose, cut] = entry;
    return whose != this && cut.at + latestNews >= beganAt &&
           cut.takenUpAt <= Clock::steady() + latestNews;
  });
  return found == _ledger->cuts.end() ? nullptr : found->first;
}

bool StreamJudge::isBehind(const StreamJudge& other) const {
  if (yieldsTo(_claim.use, other._claim.use)) return true;
  return !yieldsTo(other._claim.use, _claim.use) && _beganAt > other._beganAt;
}

QCoro::Task<StreamJudge::Verdict> StreamJudge::judgeRefusal(int status) {
  // A download asks ever more rarely and may give up. A recording asks every few seconds for as
  // long as its programme goes on.
  if (_claim.use == LineUse::Recording) _refusals = std::min(_refusals, 1);
  const Millis rest = restsAfterRefusal[std::min(size_t(_refusals), restsAfterRefusal.size() - 1)];
  const bool isLasting = size_t(++_refusals) > restsAfterRefusal.size();
  const Verdict wait{StreamEnd::Refusal, rest, isLasting};
  // A provider that was away a moment ago may not be all there yet.
  const bool wasAway = mayPass(std::exchange(_lastStatus, status));
  if (!isLasting || wasAway || mayPass(status) || ProviderLines::get().loss(_claim.account))
    co_return wait;
  const auto hasFreeLine = co_await ConnectionGuard::hasFreeLine(sourceOf(_claim.account));
  co_return hasFreeLine.value_or(true) ? Verdict{StreamEnd::Gone} : wait;
}
