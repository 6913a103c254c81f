#pragma once

#include "sports/section/league_browser.h"
#include "sports/section/team_finder.h"
#include "ui/pages/section_gate.h"

/// The controller of the sports section: the user's key, and the three tabs behind it.
class Sports : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(bool hasKey READ hasKey NOTIFY changed)
  Q_PROPERTY(bool testsKey MEMBER _testsKey NOTIFY changed)
  Q_PROPERTY(bool keyFailed MEMBER _keyFailed NOTIFY changed)
  Q_PROPERTY(QString freeKey READ freeKey CONSTANT)
  Q_PROPERTY(QString domain READ domain CONSTANT)
  Q_PROPERTY(Tab tab READ tab WRITE setTab NOTIFY changed)
  Q_PROPERTY(ListingState* forMe READ forMe CONSTANT)
  Q_PROPERTY(LeagueBrowser* browser READ browser CONSTANT)
  Q_PROPERTY(TeamFinder* teams READ teams CONSTANT)

public:
  enum Tab { ForMe, AllSports, Following };
  Q_ENUM(Tab)

  explicit Sports(QObject* parent = nullptr);

  bool hasKey() const { return !_key.isEmpty(); }
  static QString freeKey() { return SportsDb::freeKey; }
  static QString domain() { return SportsDb::domain; }
  Tab tab() const { return _tab; }
  void setTab(Tab tab);
  ListingState* forMe() { return &_forMe; }
  LeagueBrowser* browser() { return &_browser; }
  TeamFinder* teams() { return &_teams; }

  /// Stores the key if the service takes it.
  Q_INVOKABLE void activate(const QString& key);
  Q_INVOKABLE void showKey();
  Q_INVOKABLE void loadForMe();
  /// The section is kept while it is hidden, and yesterday's "Today" would be untrue.
  Q_INVOKABLE void refreshOnNewDay();

signals:
  void changed();

private:
  void followSettings();
  QCoro::Task<> tryKey(QString key);

  QString _key;
  QList<SportTeam> _followed;
  QDate _loadedOn = Clock::now().date();
  bool _testsKey = false;
  bool _keyFailed = false;
  Tab _tab = AllSports;
  Listing<EventRow, &EventRow::id> _forMe{this};
  LeagueBrowser _browser{this};
  TeamFinder _teams{this};
  SectionGate _gate{*this};
  Turn _life;
};
