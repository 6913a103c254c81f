#pragma once

#include "base/waiting.h"
#include "sources/lines/line_claim.h"

#include <QObject>
#include <list>
#include <map>

class LineLease;

/// How many connections an account may have at once.
struct LineLimit {
  enum Origin {
    Unknown,
    Known,  ///< the panel has said so
    Learnt, ///< from a refusal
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
///     if (!co_await _lease.granted()) co_return;
///     … connect; `_lease.noteServed()` once data comes …
///
/// Takers get their turn by precedence, then by age. One that finds no free line has the least
/// holder that `yieldsTo` it give way; else it waits. While the limit is unknown, one line is
/// assumed for cells and all below them, since a second stream may end the first. The others try
/// their luck beside those that stay.
///
/// A panel goes on counting a stream for a moment after its close. Where the limit says that this
/// matters the next taker waits for it; elsewhere it enters early, and may be refused.
class ProviderLines : public QObject {
  Q_OBJECT

public:
  static constexpr Millis grace = 1100ms;

  static ProviderLines& get();

  /// `giveWay` is called once at most, in a turn of its own, and only while the lease is held. The
  /// holder must then hang up and let go of the lease soon.
  [[nodiscard]] LineLease request(const LineClaim& claim, std::function<void()> giveWay);

  /// Who holds the account's lines and isn't about to leave.
  [[nodiscard]] QList<LineClaim> holders(const LineAccount& account) const;
  /// The holders that would keep such a taker waiting; empty when it would get a line.
  [[nodiscard]] QList<LineClaim> blockers(const LineAccount& account, LineUse use) const;
  /// Has the latest holder of that use give way, whatever its rank: for when a person has agreed to
  /// end a recording, say. False when there is none.
  bool askToGiveWay(const LineAccount& account, LineUse use);

  /// A person has agreed to find out whether another cell may play beside those who hold a line
  /// now. It holds until a cell gets no stream.
  void letCellTry(const LineAccount& account);

  [[nodiscard]] LineLimit limit(const LineAccount& account) const;
  /// What the panel says; 0 for any number, which leaves a learnt limit alone.
  void noteLimit(const LineAccount& account, int lines);
  /// Those who hold the account's lines cut each other off: it has one fewer.
  void noteContest(const LineAccount& account);
  /// When the account's last served stream closed, on `Clock::steady`; now while one is closing.
  [[nodiscard]] std::optional<Millis> closedAt(const LineAccount& account) const;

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
    bool served = false;
    bool early = false;
    bool refusedEarly = false;
  };
  struct Closed {
    QString stream;
    Millis at;
  };
  struct Account {
    LineLimit limit;
    int cellLines = 1;                         ///< what cells reckon with while it is unknown
    std::list<std::shared_ptr<Entry>> entries; ///< oldest first
    std::vector<Closed> closed;
    std::optional<Millis> closedAt;
    Timer graceTimer;
  };

  ProviderLines() = default;
  [[nodiscard]] static int roomFor(const Account& account, LineUse use);
  void settle(Account& account);
  [[nodiscard]] bool admit(Account& account, Entry& taker);
  void ask(const std::shared_ptr<Entry>& holder);
  void hangUp(Entry& entry);
  void release(const std::shared_ptr<Entry>& entry);
  void learnFrom(const Entry& entry);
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
  [[nodiscard]] Pending<bool> granted() const;
  [[nodiscard]] bool isHeld() const { return _entry && _entry->held; }
  /// The provider may still count a stream that was just closed: a refusal earns one more try.
  [[nodiscard]] bool isEarly() const { return isHeld() && _entry->early; }

  /// The provider has answered with a stream. Only then does the close count against the next one.
  void noteServed();
  /// After such a refusal: `granted` comes anew when the closed streams no longer count. If the
  /// second try is served, the account's limit has been learnt.
  void waitOutGrace();
  /// The connection is being closed: takers wait for this line instead of asking for another.
  void noteLeaving();
  void reset();

private:
  friend class ProviderLines;
  explicit LineLease(std::shared_ptr<ProviderLines::Entry> entry) : _entry(std::move(entry)) {}

  std::shared_ptr<ProviderLines::Entry> _entry;
};
