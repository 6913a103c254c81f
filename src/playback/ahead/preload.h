#pragma once

#include "base/waiting.h"
#include "relay/preload_plan.h"

#include <QHash>
#include <QObject>
#include <QSet>

/// While somebody browses, has the relay store the first minutes of the titles that are most likely
/// to be started next. It never competes: any video, any holder and any other device of the account
/// stop it, and it runs only while the program is in front and in use. Interface thread only.
///
///     _wish.want({.url = address, .posSec = position, .durSec = duration});   // a `PreloadWish`
class Preload : public QObject {
public:
  enum class Priority { Home = 1, TitlePage = 3 };

  static Preload& get();
  /// The viewer has not switched it off, and the relay can be used.
  static bool isAllowed();

  /// Until then wants are only collected.
  void start();

  /// Replaces what `owner` wants. Addresses that are no provider's files are left out.
  void want(const void* owner, Priority priority, QList<PreloadTarget> targets);
  void drop(const void* owner);
  /// For what uses the line without being a `PlaybackPresence`: a download, a cast.
  void hold(const void* holder);
  void release(const void* holder);
  /// Something is about to be played. `openPlayer` calls it.
  void yieldNow() { rest(20s); }
  /// Never shortens a rest.
  void rest(Millis span);
  /// Plans anew.
  void kick();

  /// The three titles that are wanted most; of equal priority, the later want first.
  QList<PreloadTarget> ranked() const;

private:
  struct Want {
    const void* owner;
    Priority priority;
    QList<PreloadTarget> targets;
  };
  struct Need {
    QString url;
    ByteSpan span;
  };
  struct Failures {
    int count = 0;
    Millis last{};
  };

  Preload();

  bool isLineBusy() const;
  bool mayRun() const;
  bool isSettling();
  QList<ByteSpan> planOf(const PreloadTarget& target, int rank) const;
  std::optional<Need> nextNeed() const;
  bool isNext(const QString& url) const;

  QCoro::Task<> pump();
  /// Whether another round is worth trying.
  QCoro::Task<bool> round();
  QCoro::Task<> updateAllowance();
  QCoro::Task<bool> fetch(Need need, bool watchOthers);
  /// Whether that could be told. When somebody does, it rests.
  QCoro::Task<bool> askWhoWatches(QString url, bool ownOpen);
  void wakeAt(Millis time);
  void wakeAfterBackOff();

  bool _started = false;
  QList<Want> _wants; ///< in rank order
  QSet<const void*> _holds;
  QHash<QString, Failures> _failures;

  qint64 _allowed;
  std::optional<Millis> _freeCheckedAt;
  std::optional<Millis> _othersCheckedAt;

  bool _lineWasBusy = false;
  Millis _settledAt{};
  Millis _restUntil{};
  Timer _wake;

  bool _pumping = false;
  bool _pumpAgain = false;
  QString _runningUrl;
  /// The running fetch was stopped from here.
  bool _cut = false;
};

/// What a film's or a series' page wants to have pre-buffered, for as long as the page lives.
class PreloadWish {
public:
  PreloadWish() = default;
  ~PreloadWish() { Preload::get().drop(this); }
  Q_DISABLE_COPY_MOVE(PreloadWish)

  void want(const PreloadTarget& target) {
    Preload::get().want(this, Preload::Priority::TitlePage, {target});
  }
  void drop() { Preload::get().drop(this); }
};
