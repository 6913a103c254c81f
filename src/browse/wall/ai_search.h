#pragma once

#include "base/turn.h"
#include "base/waiting.h"
#include "browse/loading/title_shelf.h"
#include "browse/wall/drill.h"

/// Turns a description in the search bar into cards: the backend's chat names titles, and those
/// that the catalog holds become the drill's `aiResults`.
class AiSearch : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of a controller")
  Q_PROPERTY(bool available READ isAvailable CONSTANT)
  Q_PROPERTY(bool busy READ isBusy NOTIFY changed)

public:
  AiSearch(const TitleShelf& shelf, Drill& drill, QObject* parent);

  Q_INVOKABLE void start();

  /// The lines of an answer, without their numbers and quotes, in lower case.
  static QStringList titlesIn(const QString& answer);
  static bool isAvailable();
  bool isBusy() const { return _askedFor.has_value(); }

signals:
  void changed();

private:
  QCoro::Task<> search(QString description);
  void stop();
  void show(const Cards& cards);

  const TitleShelf& _shelf;
  Drill& _drill;
  std::optional<QString> _askedFor;
  Turn _turn;
};
