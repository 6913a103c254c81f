#pragma once

#include "base/waiting.h"
#include "sources/lines/line_claim.h"
#include "sources/lines/line_echo.h"

#include <QObject>
#include <list>
#include <map>

class LineLease;

/// How many connections an account may have at once.
struct LineLimit {
  enum Origin {
    Unknown,
    Known,  ///< the panel has said so
    Learnt, ///< from a refusal or a contest, for some minutes
  };
  Origin origin = Unknown;
  int lines = 0; ///< 0 for any number, and while unknown

  bool operator==(const LineLimit&) const = default;
};

/// The connections of the household's accounts. Whatever streams from a provider holds a lease of
/// one: an engine, the relay's own fetching, a download, a recording, a cast. Interface thread
/// only.
///
///     _lease = ProviderLines::get().request({account, LineUse::Download, url, title},
///                                           [this] { pause(); });   // which resets `_lease`
///     do {
///       if (!co_await _lease.granted()) co_return;
///       _lease.noteAsked();
///       … connect; `_lease.noteServed()` once data comes …
///     } while (wasRefused && _lease.tryAgain(status));
///
/// Takers get their turn by precedence, then by age. One that finds no free line has the least
/// holder that `yieldsTo` it give way; else it waits. While the limit is unknown, one line is
/// assumed for cells and all below them, since a second stream may end the first. The others try
/// their luck beside those that stay.
///
/// A line is in use from the moment a request has left until the provider no longer counts it,
/// whatever came back. That is some time after the close, and differs by provider: see `LineEcho`.
/// Where the limit is known the next taker waits for it. An opening that fails within that time has
/// met the echo of our own close, whatever it was answered: an error, nothing, or a clip that says
/// so in place of the channel. It earns another try, and nobody is told.
class ProviderLines : public QObject {
  Q_OBJECT

public:
  static ProviderLines& get();

  /// The status of an answer that there is no such stream.
  static bool saysGone(int status) { return status == 404 || status == 410; }

  /// `giveWay` is called once at most, in a turn of its own, and only while the lease is held. The
  /// holder must then hang up and let go of the lease soon.
  [[nodiscard]] LineLease request(const LineClaim& claim, std::function<void()> giveWay);

  /// Who holds the account's lines and isn't about to leave.
  QList<LineClaim> holders(const LineAccount& account) const;
  /// The holders that would keep such a taker waiting, and who is about to be one; empty when it
  /// would get a line.
  QList<LineClaim> blockers(const LineAccount& account, LineUse use) const;
  /// Somebody waits for a line for that use, such as a viewer between two channels.
  bool isAwaited(const LineAccount& account, LineUse use) const;
  /// Has the latest holder of that use give way, whatever its rank: for when a person has agreed to
  /// end a recording, say. False when there is none.
  bool askToGiveWay(const LineAccount& account, LineUse use);

  /// A person has agreed to find out whether another cell may play beside those who hold a line
  /// now. It holds until a cell gets no stream.
  void letCellTry(const LineAccount& account);

  LineLimit limit(const LineAccount& account) const;
  /// What the panel says; 0 for any number, which leaves a learnt limit alone.
  void noteLimit(const LineAccount& account, int lines);
  /// This device's streams on the account cut each other off: it has one line fewer than they use.
  void noteContest(const LineAccount& account);

  enum class Loss {
    Cut,   ///< one of our streams was cut, by its server or for another device
    Taken, ///< another device has its line
  };
  void noteLoss(const LineAccount& account, Loss loss);
  /// The latest loss, unless it is minutes old or somebody has watched on this device since. What
  /// starts by itself now might take the line back from the other device.
  std::optional<Loss> loss(const LineAccount& account) const;
  bool isTaken(const LineAccount& account) const { return loss(account) == Loss::Taken; }

  /// Our streams have all the lines that the account seems to have: the sooner one closes, the
  /// sooner another can start.
  bool isFull(const LineAccount& account) const;
  /// One line more than a viewer could want is certainly free: for questions that can be left out.
  bool hasLineToSpare(const LineAccount& account) const;
  /// How many open connections of ours the provider counts, or is about to.
  int counted(const LineAccount& account) const;
  /// When the last of them closed, on `Clock::steady`; now while one is closing.
  std::optional<Millis> closedAt(const LineAccount& account) const;
  /// For so long the provider most likely counts it.
  Millis echo(const LineAccount& account) const;

signals:
  /// A line was granted or let go, or the limit has changed. Comes in a turn of its own.
  void changed();

private:
  friend class LineLease;

  struct Entry {
    LineClaim claim;
    std::function<void()> giveWay;
    Pending<bool> granted;
    bool held = false;
    bool leaving = false;
    bool counted = false;
    bool served = false;
    Millis servedAt{};
    /// What was served was a clip that refuses.
    bool servedClip = false;
    /// It needs the line of a stream that was closed.
    bool inherits = false;
    /// How old the latest closed stream was at the request. None when it can be no reason for a
    /// refusal.
    std::optional<Millis> age;
    /// What its refusals tell. The account learns it unless they never end.
    std::optional<LineEcho> heard;
    int refusals = 0;    ///< that the journal hasn't told yet
    int refusedWith = 0; ///< the status of the last of them
    /// The request, or the first of these refusals.
    Millis waitsSince = Clock::steady();

    bool staysBeside(LineUse taker) const;
  };
  struct Closed {
    LineClaim claim;
    Millis at;
  };
  struct Account {
    LineLimit limit;
    Timer forgetTimer;                         ///< runs while the limit is learnt
    int lessons = 0;                           ///< how often it was
    int cellLines = 1;                         ///< what cells reckon with while it is unknown
    std::list<std::shared_ptr<Entry>> entries; ///< oldest first
    std::vector<Closed> closed;                ///< within `LineEcho::longest`, oldest first
    std::optional<Millis> closedAt;
    std::optional<Loss> loss;
    Millis lostAt{};
    LineEcho echo;
    /// Where the limit is unknown: a stream was refused right after another had closed.
    bool seemsFull = false;
    /// The provider counts a closed stream even when the same one is asked for again.
    bool refusesSameStream = false;
    /// While the line is taken it says that there is no such stream. None before its first refusal.
    std::optional<bool> refusesAsGone;
    Timer dueTimer;
  };

  ProviderLines() = default;
  static int roomFor(const Account& account, LineUse use);
  static const Closed* inTheWay(const Account& account, const Entry& taker, int free);
  static Millis dueAge(const Account& account, const Entry& taker);
  void settle(Account& account);
  void learnLimit(Account& account, int lines);
  bool admit(Account& account, Entry& taker);
  static void tellWait(Entry& entry, const QString& end = {});
  void ask(const std::shared_ptr<Entry>& holder);
  bool isTrulyGone(const Entry& entry);
  static void noteClosed(Account& account, const Entry& entry);
  void hangUp(Entry& entry);
  void release(const std::shared_ptr<Entry>& entry);
  void noteAsked(Entry& entry);
  void noteServed(Entry& entry);
  void learn(Account& account, Entry& entry);
  void retry(Entry& entry, int status);
  void announce();

  std::map<LineAccount, Account> _accounts;
};

/// One line of an account, or the place in the queue for it, until it is destroyed or `reset`.
class LineLease {
public:
  LineLease() = default;
  LineLease(LineLease&&) noexcept = default;
  LineLease& operator=(LineLease&& other) noexcept;
  ~LineLease() { reset(); }

  /// True when the line is ours; false when the lease was let go first. A lease may also be let go
  /// between the grant and the turn in which a waiter hears of it.
  Pending<bool> granted() const;
  bool isHeld() const { return _entry && _entry->held; }

  /// A request is about to leave: from here on the provider counts it. The one before is closed.
  void noteAsked();
  /// The provider has answered with a stream.
  void noteServed();
  /// It has answered with none, and so doesn't count the request.
  void noteRefused();
  /// The provider still counted a stream that we had closed: what it has served may be a clip that
  /// says so.
  bool mayBeClip() const { return isHeld() && _entry->served && _entry->age; }
  /// It was one, since it has ended within seconds. From now on this device asks only when the
  /// provider has surely stopped counting the closed stream.
  void noteClip();
  /// It may still count a stream that we closed: a failure now would be no more than the echo.
  /// `status` is that of the answer, if there was one.
  bool mayHearEcho(int status = 0) const;
  /// After a failure: false when that was no echo. Else `granted` comes anew, when the next try is
  /// due.
  [[nodiscard]] bool tryAgain(int status = 0);

  /// The connection is being closed: takers wait for this line instead of asking for another.
  void noteLeaving();
  void reset();

private:
  friend class ProviderLines;
  explicit LineLease(std::shared_ptr<ProviderLines::Entry> entry) : _entry(std::move(entry)) {}

  std::shared_ptr<ProviderLines::Entry> _entry;
};
