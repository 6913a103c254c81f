#include "playback/recovery/stream_judge.h"

#include "playback/opening/connection_guard.h"
#include "sources/lines/provider_lines.h"
#include "store/store.h"

#include <map>

namespace {

/// So soon after a new start a rival has his line back. Few servers break off as quickly.
constexpr Millis rivalCutsWithin = 3s;
constexpr int mostCuts = 2;
/// The first cut may be a mere hiccup, which nobody needs to notice.
constexpr Millis restAfterSecond = 2s;
/// Less than that may be as much each time by chance.
constexpr qint64 leastHabit = 256 * 1024;
/// No refusal is final before: a line that somebody else has is refused in every shape.
constexpr Millis leastPatience = 1min;
constexpr std::array<Millis, 5> restsAfterRefusal{2s, 5s, 10s, 20s, 30s};

std::optional<Source> sourceOf(const LineAccount& account) {
  for (const Source& source : Store::get().sources().all())
    if (LineAccount::of(source) == account) return source;
  return std::nullopt;
}

/// Whether the panel names a line that nobody uses; none where nobody tells.
QCoro::Task<std::optional<bool>> hasFreeLine(LineAccount account) {
  const auto numbers =
      (co_await withTimeout(ConnectionGuard::load(sourceOf(account)), 2s)).value_or(std::nullopt);
  if (!numbers) co_return std::nullopt;
  co_return numbers->max < 1 || numbers->active < numbers->max;
}

} // namespace

struct StreamJudge::Ledger {
  struct Cut {
    const StreamJudge* whose;
    Millis beganAt; ///< its stream
    Millis at;
  };
  static std::shared_ptr<Ledger> of(const LineAccount& account) {
    static auto* const ledgers = new std::map<LineAccount, std::weak_ptr<Ledger>>;
    auto& known = (*ledgers)[account];
    auto ledger = known.lock();
    if (!ledger) known = ledger = std::make_shared<Ledger>();
    return ledger;
  }
  /// The latest of another stream since then.
  const Cut* otherSince(const StreamJudge* whose, Millis since) const {
    const auto found = std::ranges::find_if(
        cuts, [&](const Cut& cut) { return cut.whose != whose && cut.at >= since; });
    return found == cuts.end() ? nullptr : &*found;
  }
  std::vector<Cut> cuts; ///< the latest of each stream
};

StreamJudge::StreamJudge(LineClaim claim)
    : _claim(std::move(claim)), _ledger(Ledger::of(_claim.account)), _beganAt(Clock::steady()) {}

StreamJudge::~StreamJudge() {
  std::erase_if(_ledger->cuts, [this](const auto& cut) { return cut.whose == this; });
}

void StreamJudge::reset() {
  _beganAt = Clock::steady();
  _cuts = 0;
  _cutAt.reset();
  _firstCarried = 0;
  _refusedSince.reset();
  _refusals = 0;
}

QCoro::Task<StreamJudge::Verdict> StreamJudge::judge(StreamReport report) {
  if (report.bytes <= 0) co_return judgeRefusal(report.status);
  _refusedSince.reset();
  _refusals = 0;

  const Millis now = Clock::steady();
  const auto before = std::exchange(_cutAt, now);
  std::erase_if(_ledger->cuts, [this](const auto& cut) { return cut.whose == this; });
  _ledger->cuts.push_back({this, _beganAt, now});
  const bool isSoon = before && report.lasted < rivalCutsWithin;
  if (!isSoon) {
    _cuts = 1;
    _firstCarried = report.bytes;
    co_return {before ? StreamEnd::Habit : StreamEnd::Hiccup};
  }
  // Who takes a line may do so at the same byte as the last time, for what is on its way is as
  // much, but not as the first time.
  if (report.bytes == _firstCarried && report.bytes >= leastHabit) co_return {StreamEnd::Habit};
  if (++_cuts <= mostCuts) co_return {StreamEnd::Hiccup, restAfterSecond};

  ProviderLines& lines = ProviderLines::get();
  if (const auto* other = _ledger->otherSince(this, *before)) {
    const bool wasFirst = _beganAt <= other->beganAt;
    lines.noteContest(_claim.account);
    if (wasFirst) co_return {StreamEnd::Hiccup, restAfterSecond};
    co_return {StreamEnd::Ours};
  }
  const auto alive = _life.now();
  const auto isFree = co_await hasFreeLine(_claim.account);
  if (isFree.value_or(false)) co_return {StreamEnd::Habit, restAfterSecond};
  if (alive()) lines.noteTaken(_claim.account);
  co_return {StreamEnd::Rival};
}

StreamJudge::Verdict StreamJudge::judgeRefusal(int status) {
  const Millis now = Clock::steady();
  if (!_refusedSince) _refusedSince = now;
  const size_t tries = size_t(++_refusals);
  const bool isFinal = now - *_refusedSince >= leastPatience && tries > restsAfterRefusal.size();
  const bool mayPass = status == 0 || status == 429 || status >= 500;
  if (isFinal && !mayPass) return {StreamEnd::Gone};
  return {StreamEnd::Refusal, restsAfterRefusal[std::min(tries, restsAfterRefusal.size()) - 1]};
}
