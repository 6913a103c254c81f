#pragma once

#include "base/waiting.h"
#include "store/source.h"

#include <QSet>

/// Watches the favourite series for new episodes, and the listed films for a version in 4K, and
/// tells of both in a system notice. A series stays flagged until its page is opened.
class NewEpisodes : public QObject {
  Q_OBJECT

public:
  static NewEpisodes& get();

  /// For the home, when it is made: checks two minutes later, or once nothing plays any more.
  void scheduleCheck();
  /// Does nothing when the last one is less than four hours ago.
  QCoro::Task<> check();

  /// `title` is the name of a series or of an episode, cleaned or not. Cheap enough for every card.
  bool isFlagged(const QString& title) const;
  /// For the series' page.
  void markSeen(const QString& title);

signals:
  void flaggedChanged();

private:
  NewEpisodes();
  void checkWhenQuiet();
  QCoro::Task<> runCheck();
  void store(QStringList titles);

  QSet<QString> _flagged;
  Timer _checkTimer;
  SingleFlight<> _checking;
};
