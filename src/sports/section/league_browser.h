#pragma once

#include "sports/section/listing.h"
#include "sports/section/sport_rows.h"

/// The tab "Sports": a sport, one of its leagues, and that league's fixtures or table.
class LeagueBrowser : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Made by Sports")
  Q_PROPERTY(RowsModelBase* sports READ sports CONSTANT)
  Q_PROPERTY(ListingState* leagues READ leagues CONSTANT)
  Q_PROPERTY(ListingState* events READ events CONSTANT)
  Q_PROPERTY(ListingState* table READ table CONSTANT)
  Q_PROPERTY(QString sport MEMBER _sport NOTIFY changed)
  Q_PROPERTY(QString leagueId READ leagueId NOTIFY changed)
  Q_PROPERTY(bool showsTable MEMBER _showsTable NOTIFY changed)
  /// What to say when the list that is shown has no rows.
  Q_PROPERTY(QString emptyText READ emptyText NOTIFY changed)
  /// Stands above a table that the free key has cut.
  Q_PROPERTY(QString tableNote READ tableNote NOTIFY changed)

public:
  explicit LeagueBrowser(QObject* parent);

  RowsModelBase* sports() { return &_sports; }
  ListingState* leagues() { return &_leagues; }
  ListingState* events() { return &_events; }
  ListingState* table() { return &_table; }
  QString leagueId() const { return _league.key; }
  QString emptyText() const;
  QString tableNote() const;

  /// Names the sports in the current language.
  void nameSports();
  Q_INVOKABLE void chooseSport(const QString& sport);
  Q_INVOKABLE void chooseLeague(int row);
  Q_INVOKABLE void showTable(bool show);
  Q_INVOKABLE void reload();

signals:
  void changed();

private:
  QCoro::Task<> loadSport();
  void loadLeague();

  QString _sport = QStringLiteral("Soccer");
  SportChoice _league;
  bool _showsTable = false;
  RowsModel<SportChoice, &SportChoice::key> _sports{this};
  Listing<SportChoice, &SportChoice::key> _leagues{this};
  Listing<EventRow, &EventRow::id> _events{this};
  Listing<StandingRow, &StandingRow::team> _table{this};
};
