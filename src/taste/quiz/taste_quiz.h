#pragma once

#include "base/turn.h"
#include "base/waiting.h"
#include "metadata/tmdb_records.h"
#include "taste/shown_title.h"

#include <QtQml/qqmlregistration.h>

/// The controller of `TasteMatchScreen`: films of eight genres, one at a time. Every answer goes
/// into the taste profile at once, so leaving early loses none.
class TasteQuiz : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(Stage stage READ stage NOTIFY changed)
  /// There are films, but none to ask about.
  Q_PROPERTY(bool hasCatalog MEMBER _hasCatalog NOTIFY changed)
  /// A `ShownTitle`.
  Q_PROPERTY(QVariant shown READ shownValue NOTIFY changed)
  Q_PROPERTY(QString genre READ genre NOTIFY changed)
  Q_PROPERTY(int place MEMBER _place NOTIFY changed)
  Q_PROPERTY(int count READ count NOTIFY changed)
  Q_PROPERTY(int loved MEMBER _loved NOTIFY changed)
  Q_PROPERTY(int passed MEMBER _passed NOTIFY changed)
  Q_PROPERTY(QString topGenres READ topGenres NOTIFY changed)

public:
  enum Stage { Loading, Empty, Asking, Done };
  Q_ENUM(Stage)
  /// The weight that the answer gives the film's genre.
  enum Verdict { Passed = -1, NeverSeen = 0, Loved = 1 };
  Q_ENUM(Verdict)

  explicit TasteQuiz(QObject* parent = nullptr);

  Q_INVOKABLE void answer(Verdict verdict);

  Stage stage() const;
  ShownTitle shown() const;
  QVariant shownValue() const { return QVariant::fromValue(shown()); }
  QString genre() const;
  int count() const { return int(_cards.size()); }
  QString topGenres() const;

signals:
  void changed();
  void advanced(int verdict);

private:
  struct Card {
    MediaItem item;
    QString genre;
    bool wasLookedUp = false;
    std::optional<TmdbDetail> detail{};
  };

  QCoro::Task<> deal();
  QCoro::Task<> describe(int place);

  QList<Card> _cards;
  bool _isDealt = false;
  bool _hasCatalog = false;
  int _place = 0;
  int _loved = 0;
  int _passed = 0;
  Turn _life;
};
