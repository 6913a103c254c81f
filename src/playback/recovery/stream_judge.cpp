#include "playback/recovery/stream_judge.h"

#include "base/address.h"
#include "playback/opening/connection_guard.h"
#include "playback/recovery/network_wait.h"
#include "sources/lines/provider_lines.h"
#include "store/store.h"

#include <map>

namespace {

/// So soon after a new start a rival has his line back, also one who rests before he asks for it.
/// Few servers break off as quickly.
constexpr Millis rivalCutsWithin = 4s;
/// Of a stream in pieces, which has no connection to cut, the next ones are refused. Who loses it
/// first plays those that he has, and comes back later.
constexpr Millis rivalRefusesWithin = 20s;
/// One stream may hear of its end so much sooner than the other.
constexpr Millis latestNews = 500ms;
/// What begins later after a cut than anybody rests is another story.
constexpr Millis longestRow = 3min;
/// The first cut may be a mere hiccup, which nobody needs to notice.
constexpr Millis restAfterQuickCut = 2s;
/// Where nobody waits for the stream, whoever has taken his line back shall not lose it again so
/// soon that he takes it for a rival's.
constexpr Millis restInBackground = rivalCutsWithin + restAfterQuickCut;
/// For those whom nobody has asked to take it back.
constexpr Millis restBesideRival = 2min;
/// Where nobody tells when he is done, each look ends his picture.
constexpr Millis longestRestBesideRival = 30min;
/// Less than that may be as much each time by chance.
constexpr qint64 leastHabit = 256 * 1024;
/// No refusal is final before these are over: a line that somebody else has is refused in every
/// shape.
constexpr std::array<Millis, 5> restsAfterRefusal{2s, 5s, 10s, 20s, 30s};

/// Nobody sits before a download, and nobody asked for a preview: they leave the line to whoever
/// takes it back, or who watches there would be the first to give in.
bool isBackground(LineUse use) { return use <= LineUse::Preview; }

/// A recording's programme goes on meanwhile.
RetryPauses looksOf(LineUse use) {
  return use == LineUse::Recording ? RetryPauses(15s, restBesideRival)
                                   : RetryPauses(restBesideRival, longestRestBesideRival);
}

/// A refusal tells more than a cut.
int mostCuts(LineUse use, bool isRefused) { return isBackground(use) || isRefused ? 1 : 2; }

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
  std::map<const StreamJudge*, Cut> cuts;
};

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
  const auto source = sourceOf(account);
  const bool isTaken = source ? co_await ConnectionGuard::isTakenByOthers(*source)
                              : ProviderLines::get().isTaken(account);
  co_return isTaken ? Verdict{StreamEnd::Rival, restBesideRival} : Verdict{};
}

QCoro::Task<StreamJudge::Verdict> StreamJudge::judge(StreamReport report) {
  return report.bytes > 0 ? judgeCut(report) : judgeRefusal(report.status);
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
  // All others are taken up, and then it shows whether it was another screen.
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
  // A channel that sends the same few seconds again and again needn't be asked for them at once.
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
  if (!isWatched && hasFreeLine) { // it may still count the stream that was cut
    co_await delay(LineEcho::longest);
    hasFreeLine = co_await ConnectionGuard::hasFreeLine(sourceOf(account));
    if (hasFreeLine.value_or(false)) co_return {StreamEnd::Habit};
  }
  // A provider that has just gone away cuts as quickly.
  if (!isWatched && !hasFreeLine && !server.isEmpty() &&
      !co_await NetworkWait::takesConnections(server))
    co_return {StreamEnd::Refusal, restsAfterRefusal.front()};
  ProviderLines::get().noteLoss(account, ProviderLines::Loss::Taken);
  co_return {StreamEnd::Rival, hasFreeLine ? restBesideRival : look};
}

/// Who takes a line may do so at the same byte as the last time, for what is on its way is as much,
/// but not as the first time.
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
  // A film can wait, but a recording's programme goes on until it is over.
  if (_claim.use == LineUse::Recording) _refusals = std::min(_refusals, 1);
  const Millis rest = restsAfterRefusal[std::min(size_t(_refusals), restsAfterRefusal.size() - 1)];
  const bool isLasting = size_t(++_refusals) > restsAfterRefusal.size();
  const Verdict wait{StreamEnd::Refusal, rest, isLasting};
  if (!isLasting || mayPass(status) || ProviderLines::get().loss(_claim.account)) co_return wait;
  const auto hasFreeLine = co_await ConnectionGuard::hasFreeLine(sourceOf(_claim.account));
  co_return hasFreeLine.value_or(true) ? Verdict{StreamEnd::Gone} : wait;
}
