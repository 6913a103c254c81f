#pragma once

#include "base/waiting.h"
#include "cards/title_card.h"
#include "playback/play_request.h"

/// What the card after a film holds: the viewer's stars, and films of the source to watch next.
class FilmEnd : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of EndCards")
  Q_PROPERTY(QString title READ title CONSTANT)
  /// There is a backend to send stars to.
  Q_PROPERTY(bool canRate READ canRate CONSTANT)
  Q_PROPERTY(int stars READ stars NOTIFY ratingChanged)
  /// What became of the stars; empty until that is known.
  Q_PROPERTY(QString ratingNote READ ratingNote NOTIFY ratingChanged)
  Q_PROPERTY(RowsModelBase* ideas READ ideas CONSTANT)

public:
  explicit FilmEnd(const PlayRequest& request) : _request(request) {}

  /// Any failure leaves the card without ideas.
  QCoro::Task<> loadIdeas();
  Q_INVOKABLE void rate(int stars) { detach(submit(stars)); }

  QString title() const;
  static bool canRate();
  int stars() const { return _stars; }
  QString ratingNote() const { return _ratingNote; }
  CardsModel* ideas() { return &_ideas; }

signals:
  void ratingChanged();

private:
  QCoro::Task<> submit(int stars);
  void noteRating(const QString& note);

  const PlayRequest& _request;
  CardsModel _ideas{this};
  int _stars = 0;
  QString _ratingNote;
  Turn _loading;
  Turn _rating;
};
