#pragma once

#include "base/clock.h"
#include "cards/title_card.h"
#include "catalog/catalog_values.h"

#include <QtQml/qqmlregistration.h>

/// The films of one series, as a tile.
struct SagaEntry {
  Q_GADGET
  Q_PROPERTY(QString title MEMBER title)
  Q_PROPERTY(int titles READ titles)
  Q_PROPERTY(MediaItem first READ first)

public:
  QString title;
  Cards cards; ///< never empty

  int titles() const { return int(cards.size()); }
  MediaItem first() const { return cards.first().item; }
  bool operator==(const SagaEntry&) const = default;
};

/// One row of a section, or all that stands behind its "See all".
struct CatalogRow {
  Q_GADGET
  /// All of it, for a `RowModels`.
  Q_PROPERTY(CatalogRow row READ self)
  Q_PROPERTY(QString key MEMBER id)
  Q_PROPERTY(QString title MEMBER title)
  Q_PROPERTY(bool ranked MEMBER ranked)
  Q_PROPERTY(bool ofSagas READ isOfSagas)

public:
  QString id{};
  QString title{};
  Cards cards{};
  bool ranked = false;
  std::vector<SagaEntry> sagas{};

  // Where "See all" leads, unless to a page of the cards themselves.
  std::optional<CatalogOrder> order{};
  std::optional<QString> categoryId{};
  std::optional<QString> listId{};

  CatalogRow self() const { return *this; }
  bool isOfSagas() const { return !sagas.empty(); }
  TitleCard cardOf(const VariantGroup& title) const {
    return listId ? TitleCard::ofList(title.item) : TitleCard::of(title);
  }
  /// Opens the page that shows all its cards, or sagas.
  void openWhole() const;
  bool operator==(const CatalogRow&) const = default;
};

/// A `CatalogRow` as models. It belongs to a view, so only the rows in sight have any.
class RowModels : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// A `CatalogRow`.
  Q_PROPERTY(QVariant row READ row WRITE setRow NOTIFY changed)
  /// Else only the first twelve.
  Q_PROPERTY(bool whole MEMBER _whole WRITE setWhole NOTIFY changed)
  /// Nobody sees the view yet: its cards come a few at a time, so that no frame builds them all.
  Q_PROPERTY(bool ahead MEMBER _ahead WRITE setAhead NOTIFY changed)
  Q_PROPERTY(QString title READ title NOTIFY changed)
  Q_PROPERTY(RowsModelBase* cards READ cards CONSTANT)
  Q_PROPERTY(RowsModelBase* sagas READ sagas CONSTANT)

public:
  using QObject::QObject;

  Q_INVOKABLE void openSaga(int place) const;

  QVariant row() const { return QVariant::fromValue(_row); }
  void setRow(const QVariant& value);
  void setWhole(bool whole);
  void setAhead(bool ahead);
  QString title() const { return _row.title; }
  RowsModelBase* cards() { return &_cards; }
  RowsModelBase* sagas() { return &_sagas; }

signals:
  void changed();
  /// A view that was reused shows another row now.
  void replaced();

private:
  void show();
  void showCards(qsizetype count);

  CatalogRow _row;
  bool _whole = false;
  bool _ahead = false;
  Timer _filling;
  CardsModel _cards{this};
  RowsModel<SagaEntry, &SagaEntry::title> _sagas{this};
};
