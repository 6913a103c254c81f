/*
 * Declares the search for teams and the list of followed ones, each with its own rows. Typing runs
 * through setQuery to a delayed search, while a toggle only changes the stored teams, and
 * showFollowed then brings both lists up to date.
 */
#pragma once

#include "sports/section/listing.h"
#include "sports/section/sport_rows.h"

/// The tab "Following": a search for teams, and those that are followed.
class TeamFinder : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Made by Sports")
  Q_PROPERTY(QString query READ query WRITE setQuery NOTIFY queryChanged)
  Q_PROPERTY(bool searches READ searches NOTIFY queryChanged)
  Q_PROPERTY(ListingState* results READ results CONSTANT)
  Q_PROPERTY(RowsModelBase* mine READ mine CONSTANT)

public:
  using QObject::QObject;

  QString query() const { return _query; }
  void setQuery(const QString& query);
  // Spaces at the ends don't count: " ly " has two characters and isn't searched for.
  bool searches() const { return _query.trimmed().size() >= 3; }
  ListingState* results() { return &_results; }
  RowsModelBase* mine() { return &_mine; }

  void showFollowed();
  Q_INVOKABLE void toggleResult(int row) { toggle(_results.rows.at(row).team); }
  Q_INVOKABLE void toggleMine(int row) { toggle(_mine.at(row).team); }

signals:
  void queryChanged();

private:
  SportsDb::Rows<SportTeam> search(QString text);
  // The team is taken by value, because the change can lead to showFollowed, which rebuilds the
  // rows it was read from.
  static void toggle(SportTeam team);

  QString _query;
  // Ends waits before a request is sent; answers that come too late are dropped by `_results`
  // itself.
  Turn _typing;
  Listing<TeamRow, &TeamRow::id> _results{this};
  RowsModel<TeamRow, &TeamRow::id> _mine{this};
};
