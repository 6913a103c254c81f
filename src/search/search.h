#pragma once

#include "search/live_results.h"
#include "search/search_start.h"

struct PersonRow {
  Q_GADGET
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(QString photo MEMBER photo)
  Q_PROPERTY(QString knownFor MEMBER knownFor)

public:
  int id = 0;
  QString name;
  QString photo;
  QString knownFor;

  bool operator==(const PersonRow&) const = default;
};

/// The controller of the search section. Each group of results is shown as soon as it is found, and
/// the answers to an older query are dropped.
class Search : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// What stands in the field. Writing it searches after a pause.
  Q_PROPERTY(QString text READ text WRITE type NOTIFY textChanged)
  /// What the results are for; empty while the text is too short.
  Q_PROPERTY(QString query MEMBER _query NOTIFY queryChanged)
  /// Counts the texts that were not typed.
  Q_PROPERTY(int revision MEMBER _revision NOTIFY textChanged)
  Q_PROPERTY(State state READ state NOTIFY changed)
  /// Only the backend knows people.
  Q_PROPERTY(bool findsPeople READ findsPeople CONSTANT)
  Q_PROPERTY(RowsModelBase* films READ films CONSTANT)
  Q_PROPERTY(RowsModelBase* series READ series CONSTANT)
  Q_PROPERTY(RowsModelBase* people READ people CONSTANT)
  Q_PROPERTY(LiveResults* live READ live CONSTANT)
  Q_PROPERTY(SearchStart* start READ start CONSTANT)

public:
  enum State { Start, Searching, Found, NothingFound, Failed };
  Q_ENUM(State)
  static constexpr Millis typingPause = 250ms;

  explicit Search(QObject* parent = nullptr);

  void type(const QString& text);
  /// Puts the text into the field, and searches at once.
  Q_INVOKABLE void searchFor(const QString& text);
  Q_INVOKABLE void open(const TitleCard& card);
  Q_INVOKABLE void openPerson(int row);

  QString text() const { return _text; }
  State state() const;
  static bool findsPeople();
  /// Some group has not answered yet.
  bool isBusy() const { return _waitingFor > 0 || _live.isBusy(); }
  RowsModelBase* films() { return &_films; }
  RowsModelBase* series() { return &_series; }
  RowsModelBase* people() { return &_people; }
  LiveResults* live() { return &_live; }
  SearchStart* start() { return &_start; }

signals:
  void textChanged();
  void queryChanged();
  void changed();

private:
  void reload();
  void run();
  QCoro::Task<> findTitles(MediaKind kind, QString query);
  QCoro::Task<> findPeople(QString query);
  void noteAnswer();

  QString _text;
  QString _query;
  int _revision = 0;
  int _waitingFor = 0;
  bool _hasFailed = false;
  CardsModel _films{this};
  CardsModel _series{this};
  RowsModel<PersonRow, &PersonRow::id> _people{this};
  LiveResults _live{this};
  SearchStart _start{this};
  SectionGate _gate{*this};
  Timer _pause;
  Turn _turn;
};
