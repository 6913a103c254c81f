/*
 * Holds the lists offered before anything is searched, as models that stay in place while load()
 * replaces their rows. The recent queries are not held here but read from the profile's notes each
 * time.
 */
#pragma once

#include "base/turn.h"
#include "cards/title_card.h"
#include "curation/genre_tiles.h"

// Two rows are equal when their fields are, and the model tells rows apart by name.
struct GenreRow {
  Q_GADGET
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(QStringList covers MEMBER covers)

public:
  QString name;
  // Not a property, so QML doesn't see it; openGenre() looks it up by row.
  QString categoryId;
  QStringList covers;

  bool operator==(const GenreRow&) const = default;
};

/// What the search section offers while its field is empty.
class SearchStart : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of Search")
  Q_PROPERTY(QStringList recent READ recent NOTIFY recentChanged)
  Q_PROPERTY(RowsModelBase* genres READ genres CONSTANT)
  Q_PROPERTY(RowsModelBase* topFilms READ topFilms CONSTANT)
  Q_PROPERTY(RowsModelBase* topSeries READ topSeries CONSTANT)

public:
  explicit SearchStart(QObject* parent) : QObject(parent) {}

  void load();
  void remember(const QString& query);
  Q_INVOKABLE void clearRecent();
  Q_INVOKABLE void openGenre(int row);

  QStringList recent() const;
  RowsModelBase* genres() { return &_genres; }
  RowsModelBase* topFilms() { return &_topFilms; }
  RowsModelBase* topSeries() { return &_topSeries; }

signals:
  void recentChanged();

private:
  RowsModel<GenreRow, &GenreRow::name> _genres{this};
  CardsModel _topFilms{this};
  CardsModel _topSeries{this};
  // Shared by the genres and both top lists, which therefore go stale together.
  Turn _turn;
};
