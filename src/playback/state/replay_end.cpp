/*
 * Decides what the end of a replay's stream means, by comparing the second reached with the
 * programme's times and the moment of asking. judge() relies on the time and position that asked()
 * noted, and refused() on the last verdict, which it uses up.
 */
#include "playback/state/replay_end.h"

namespace {

/// Of archives behind the broadcast.
constexpr int longestLag = 300;
/// The rest lasts as long as the viewer is behind: with less, there would be a wait all the time.
constexpr int leastRest = 30;
constexpr double leastPart = 5;
/// How roughly archives keep to the guide's times, once a programme is over.
constexpr int longestMiss = 60;

} // namespace

void ReplayEnd::asked(double from) {
  _from = from;
  _askedAt = Clock::now();
  _caughtUp = false;
}

ReplayEnd::Verdict ReplayEnd::judge() {
  const Verdict verdict = judgeArchive();
  _asksOn = verdict == Verdict::AskOn;
  _caughtUp = verdict == Verdict::CaughtUp;
  return verdict;
}

ReplayEnd::Verdict ReplayEnd::judgeArchive() {
  const PlayRequest& request = _state.request;
  if (!request.replay || request.knownSeconds <= 0) return Verdict::Usual;
  const EpgProgram& program = request.replay->program;
  const int missing = request.knownSeconds - _state.second();
  const bool hadAll = _askedAt >= program.end.addSecs(longestLag);
  if (hadAll || missing <= (_askedAt >= program.end ? longestMiss : leastRest))
    return Verdict::Usual;
  const QDateTime reached = program.start.addSecs(_state.second());
  // A stream that ends well short of what the archive held has broken off. For a programme from
  // 20:00 to 21:00 asked for at 20:30, an end at 20:20 is cut, since 20:25 is before 20:30; an end
  // at 20:28 is not.
  const bool isCut = reached.addSecs(longestLag) < std::min(_askedAt, program.end);
  if (isCut) return Verdict::Usual;

  // One ask that yields under five seconds is forgiven; a second in a row means caught up.
  _inVain = _state.position - _from < leastPart ? _inVain + 1 : 0;
  return _inVain > 1 || reached.secsTo(Clock::now()) < leastRest ? Verdict::CaughtUp
                                                                 : Verdict::AskOn;
}

bool ReplayEnd::mayHold(double second) const {
  const auto& replay = _state.request.replay;
  return !replay || !replay->program.start.isValid() ||
         replay->program.start.addSecs(qint64(second)) <= _askedAt;
}

double ReplayEnd::lastHeld() const {
  return double(_state.request.replay->program.start.secsTo(_askedAt) - leastRest);
}

double ReplayEnd::within(double second) const {
  const auto& replay = _state.request.replay;
  if (!replay || !replay->program.start.isValid()) return second;
  const qint64 sent = replay->program.start.secsTo(Clock::now());
  return std::min(second, std::max(double(sent - leastRest), 0.0));
}

bool ReplayEnd::refused() { return _caughtUp = std::exchange(_asksOn, false); }
