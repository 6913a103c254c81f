#pragma once

#include "base/waiting.h"
#include "cards/title_card.h"

class Pages;

/// "list_detail", which takes a "listId".
void addListsPages(Pages& pages);

/// The controller of `ListDetailScreen`: the titles of one list that the viewer may see.
class ListDetail : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QString listId MEMBER _listId WRITE setListId NOTIFY changed)
  Q_PROPERTY(QString title MEMBER _title NOTIFY changed)
  /// False until its titles are known.
  Q_PROPERTY(bool isEmpty MEMBER _isEmpty NOTIFY changed)
  Q_PROPERTY(RowsModelBase* cards READ cards CONSTANT)

public:
  explicit ListDetail(QObject* parent = nullptr);

  void setListId(const QString& id);
  Q_INVOKABLE void showMenu(const TitleCard& card);

  RowsModelBase* cards() { return &_cards; }

signals:
  void changed();

private:
  QCoro::Task<> read();

  QString _listId;
  QString _title;
  bool _isEmpty = false;
  CardsModel _cards{this};
  Turn _reading;
  Turn _life;
};
