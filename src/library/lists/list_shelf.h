#pragma once

#include "base/turn.h"
#include "cards/title_card.h"

/// A personal list as its card shows it.
struct ListSummary {
  Q_GADGET
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(QString emoji MEMBER emoji)
  Q_PROPERTY(QString line MEMBER line)
  /// Up to three `MediaItem`s.
  Q_PROPERTY(QVariantList newest READ newestItems)

public:
  QString id;
  QString name;
  QString emoji;
  QString line;
  QList<MediaItem> newest;

  QVariantList newestItems() const;
  bool operator==(const ListSummary&) const = default;
};

/// The controller of `ListsView`: all lists, the household's first.
class ListShelf : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(RowsModelBase* lists READ lists CONSTANT)
  /// The films' top ten, as long as no list holds anything.
  Q_PROPERTY(RowsModelBase* ideas READ ideas CONSTANT)

public:
  explicit ListShelf(QObject* parent = nullptr);

  Q_INVOKABLE void open(int row);
  Q_INVOKABLE void showMenu(int row);
  Q_INVOKABLE static void create();
  Q_INVOKABLE static void importFile();

  RowsModelBase* lists() { return &_lists; }
  RowsModelBase* ideas() { return &_ideas; }

private:
  QCoro::Task<> load();

  RowsModel<ListSummary, &ListSummary::id> _lists{this};
  CardsModel _ideas{this};
  SectionGate _gate{*this};
  Turn _turn;
};
