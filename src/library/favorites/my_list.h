#pragma once

#include "base/turn.h"
#include "cards/title_card.h"
#include "media/favorite_groups.h"

/// The controller of `MyListScreen`: the favourites of all sources, each title once.
class MyList : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(RowsModelBase* titles READ titles CONSTANT)
  Q_PROPERTY(RowsModelBase* channels READ channels CONSTANT)
  Q_PROPERTY(bool isEmpty READ isEmpty NOTIFY changed)
  Q_PROPERTY(QString sortLabel READ sortLabel NOTIFY changed)
  /// OK ticks cards, to remove several at once.
  Q_PROPERTY(bool selecting READ isSelecting WRITE setSelecting NOTIFY selectionChanged)
  /// The keys of the ticked cards.
  Q_PROPERTY(QStringList selected MEMBER _selected NOTIFY selectionChanged)

public:
  explicit MyList(QObject* parent = nullptr);

  /// Opens the title, plays the channel, or ticks either.
  Q_INVOKABLE void choose(const TitleCard& card);
  Q_INVOKABLE void showMenu(const TitleCard& card);
  Q_INVOKABLE void nextSort();
  Q_INVOKABLE void removeSelected();
  void setSelecting(bool selecting);

  RowsModelBase* titles() { return &_titles; }
  RowsModelBase* channels() { return &_channels; }
  bool isEmpty() const;
  QString sortLabel() const;
  bool isSelecting() const { return _isSelecting; }

signals:
  void changed();
  void selectionChanged();

private:
  void load();
  QCoro::Task<> loadTitles();
  QCoro::Task<> loadChannels();
  void open(const TitleCard& card);
  void remove(const QStringList& keys);

  CardsModel _titles{this};
  RowsModel<TitleCard, &TitleCard::key> _channels{this};
  QHash<QString, FavoriteGroup> _groups; ///< by the key of the title's card
  QStringList _selected;
  bool _isSelecting = false;
  int _loading = 0;
  SectionGate _gate{*this};
  Turn _turn;
  Turn _life;
};
