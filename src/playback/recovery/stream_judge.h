#pragma once

#include "base/retry_pauses.h"
#include "base/waiting.h"
#include "sources/lines/line_claim.h"

/// Why a stream has ended, or hasn't begun.
enum class StreamEnd {
  Hiccup,  ///< nothing speaks against taking it up at once
  Habit,   ///< this server closes its connections after a while: go on, as often as it takes
  Refusal, ///< no line is free, or the provider is busy: ask again after the rest
  Ours,    ///< a stream of this program that came before this one needs the line that both had
  Rival,   ///< another device has the line
  Gone,    ///< what was asked for can't be had
};

/// What one connection to a provider has brought.
struct StreamReport {
  /// Of the stream itself: a message or a clip in its place has none.
  qint64 bytes = 0;
  /// From the answer to the end.
  Millis lasted{};
  /// Of a refusal; 0 when there was none, or no answer at all.
  int status = 0;
  /// A channel, of which no two connections bring as much by chance: it comes as time goes by.
  bool isLive = false;
};

/// The one place that knows why a provider's stream ends. Whoever streams has a judge for as long
/// as it wants that stream, tells it of every connection that didn't reach the end, and follows its
/// answer. Interface thread only.
///
/// Many providers give a line to the device that asked last, and cut the other one's stream. If
/// this device always took its stream up again, it would end the other's picture each time, and two
/// devices would do that to each other for ever. But servers also close by themselves: so "another
/// device" needs evidence. If it is one, the provider cuts within a second or two of each new
/// start; a server closes at its own pace. And a panel that names a free line refutes it. Two
/// streams of this device are in each other's way only if each was cut when the other began.
class StreamJudge {
public:
  struct Verdict {
    StreamEnd why = StreamEnd::Hiccup;
    /// Before the stream is asked for again.
    Millis rest{};
    /// It has been refused for more than a minute. Others may have their turn first.
    bool isLasting = false;

    /// It may be taken up now.
    bool goesOn() const { return why == StreamEnd::Hiccup || why == StreamEnd::Habit; }
  };

  /// What some providers send in place of a stream, to say that the lines are taken or that the
  /// subscription has ended, lasts but seconds. No channel or title is that short.
  static constexpr Millis longestClip = 15s;
  /// A clip may be longer than most. What lasts longer than this is none.
  static constexpr double shortestTitle = 120;
  /// Whether that is all that has come of a title which is known to last `known` seconds; 0 while
  /// that is unknown. A clip is less than half as long.
  static bool isClip(double seconds, double known = 0);
  /// The provider is in trouble or away, whatever was asked for. 0: it gave no answer.
  static bool mayPass(int status) { return status == 0 || status == 429 || status >= 500; }

  explicit StreamJudge(LineClaim claim);
  ~StreamJudge();
  Q_DISABLE_COPY_MOVE(StreamJudge)

  /// Before a stream that nobody waits for: whether it would take the line of another device.
  QCoro::Task<Verdict> judgeStart();
  /// Takes up to 2 s where the panel has to be asked, and longer where nobody watches. The judge
  /// may be gone by then.
  QCoro::Task<Verdict> judge(StreamReport report);
  /// The stream has begun: no refusal before that counts any more, but cuts do.
  void served() { _refusals = 0; }
  /// A person wants the stream now, whoever has the line.
  void reset();

private:
  struct Cut {
    Millis at;
    Millis takenUpAt; ///< if the verdict is followed
  };
  struct Ledger;
  QCoro::Task<Verdict> judgeCut(StreamReport report);
  QCoro::Task<Verdict> judgeRefusal(int status);
  bool isHabit(const StreamReport& report) const;
  const StreamJudge* opponent(Millis takenUpAt) const;
  bool isBehind(const StreamJudge& other) const;

  const LineClaim _claim;
  /// The latest cut of each of the account's streams.
  const std::shared_ptr<Ledger> _ledger;
  Millis _beganAt;
  /// In a row, each soon after the stream was taken up; the first may end a long one.
  int _cuts = 0;
  /// How many bytes had come before the first of them, and before the latest.
  qint64 _firstCarried = 0;
  qint64 _lastCarried = 0;
  /// Between the tries whether the other device is done, where no panel tells.
  RetryPauses _looks;
  int _refusals = 0;   ///< in a row
  int _lastStatus = 0; ///< of the latest of them
};
