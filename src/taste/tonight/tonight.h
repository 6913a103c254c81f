#pragma once

#include "base/turn.h"
#include "taste/shown_title.h"
#include "taste/tonight/tonight_questions.h"

/// The controller of `TonightScreen`: after three questions it proposes one title at a time.
class Tonight : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(TonightQuestions* questions READ questions CONSTANT)
  Q_PROPERTY(Stage stage READ stage NOTIFY changed)
  /// There are films, but all are too long for the evening.
  Q_PROPERTY(bool areAllTooLong MEMBER _areAllTooLong NOTIFY changed)
  /// There are titles, but nothing to propose: none is open to this child, or all were passed.
  Q_PROPERTY(bool hasCatalog MEMBER _hasCatalog NOTIFY changed)
  Q_PROPERTY(bool isForChild MEMBER _isForChild NOTIFY changed)
  /// No category suits the mood, so it's any title.
  Q_PROPERTY(bool isOffMood MEMBER _isOffMood NOTIFY changed)
  /// A `ShownTitle`.
  Q_PROPERTY(QVariant shown READ shownValue NOTIFY changed)
  Q_PROPERTY(bool canCompare READ canCompare NOTIFY changed)
  Q_PROPERTY(bool hasTrailers READ hasTrailers CONSTANT)

public:
  enum Stage { Asking, Gathering, Proposing, Empty };
  Q_ENUM(Stage)

  explicit Tonight(QObject* parent = nullptr);

  Q_INVOKABLE void watch() { detach(play()); }
  Q_INVOKABLE void showTrailer() { detach(lookUpTrailer()); }
  /// The one that is shown counts as passed.
  Q_INVOKABLE void another();
  Q_INVOKABLE void compare() { detach(duel()); }
  Q_INVOKABLE void openDetails() const;

  TonightQuestions* questions() { return &_questions; }
  Stage stage() const;
  const ShownTitle& shown() const { return _shown; }
  QVariant shownValue() const { return QVariant::fromValue(_shown); }
  bool canCompare() const { return _candidates.size() >= 2; }
  static bool hasTrailers();

signals:
  void changed();

private:
  QCoro::Task<> gather();
  /// The candidate at that place. They stand in a circle, which turns with each proposal.
  QCoro::Task<> propose(qsizetype place);
  /// On a short evening: takes films that are too long out, until so many at the front fit. Of
  /// those that nobody has asked about yet only the provider knows how long they are, so it asks
  /// about a few dozen at most; false if these weren't enough.
  QCoro::Task<bool> leaveOutLongFilms(qsizetype count);
  /// For what is about to be shown: a film that wasn't looked at may be too long.
  QCoro::Task<> settleFirst(qsizetype count);
  QCoro::Task<> play();
  QCoro::Task<> lookUpTrailer();
  QCoro::Task<> duel();

  TonightQuestions _questions{this};
  Cards _candidates;      ///< the first is the one that is shown
  QSet<QString> _fitting; ///< on a short evening, those that were looked at
  bool _isGathering = false;
  bool _areAllTooLong = false;
  bool _hasCatalog = false;
  bool _isForChild = false;
  bool _isOffMood = false;
  ShownTitle _shown;
  Turn _proposal;
};
