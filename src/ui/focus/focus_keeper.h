#pragma once

#include <QPointer>
#include <QQuickItem>
#include <vector>

#include "ui/focus/remote_keys.h"

class FocusTile;

/// The focus of one page: it moves it, remembers it while the page is covered, and repairs it
/// when its tile goes away, so that it never rests on something that can't be seen.
class FocusKeeper : public QQuickItem {
  Q_OBJECT
  QML_ANONYMOUS
  /// False: without a tile of its own choice the page holds the focus itself, as a player does
  /// whose controls sleep. Tiles then get it by `take()` or `autofocus` only.
  Q_PROPERTY(bool seeksTile MEMBER _seeksTile NOTIFY seeksTileChanged)
  /// The tile that has the focus, or will have it when the page is on top again.
  Q_PROPERTY(QQuickItem* focusedTile READ focusedItem NOTIFY focusedTileChanged)

public:
  explicit FocusKeeper(QQuickItem* parent = nullptr);

  static FocusKeeper* around(QQuickItem* item);
  /// The one that has the keys, also while its window is inactive.
  static FocusKeeper* active();
  /// Pages are numbered as they are made.
  static int newestNumber();
  int number() const { return _number; }

  FocusTile* focusedTile() const;

  /// Only the active keeper of a window has the keys and repairs its focus.
  void setActive(bool active);

  void give(FocusTile* tile);

  /// Takes the focus from its tile and holds it on the page itself.
  Q_INVOKABLE void dropFocus();

  /// Moves the focus to the nearest tile that way; false if there is none.
  bool move(Way way);

  /// A tile with `autofocus` has appeared.
  void offer(FocusTile* tile);

  /// Lists may scroll the focused tile out of sight, until the focus moves again.
  void letScroll() { _reveals = false; }

  /// The one place that repairs the focus.
  void settle();

  /// Does now what `settleSoon` has put off.
  void settleIfDue() {
    if (_settleQueued) settle();
  }

public slots:
  void settleSoon();

signals:
  void seeksTileChanged();
  void focusedTileChanged();
  /// Tiles may have come or gone.
  void settled();

private:
  /// How the focus came to its tile. A makeshift gives way to a tile with `autofocus`, and to the
  /// tile that it stands in for, until the user presses a key.
  enum class Claim { Chosen, Makeshift };

  QQuickItem* focusedItem() const;
  QQuickItem* innermostFocus() const;
  FocusTile* holder() const;
  FocusTile* betterClaim() const;
  FocusTile* substitute();
  void takeHighlighted();
  void place(FocusTile* tile, Claim claim);
  void follow(FocusTile* tile);
  void layOutLists();

  const int _number;
  QPointer<FocusTile> _tile;
  QPointer<FocusTile> _chosen;
  std::vector<QPointer<FocusTile>> _offers;
  std::vector<QPointer<QQuickItem>> _around; ///< the ancestors of `_tile`, innermost first
  std::vector<QMetaObject::Connection> _watches;
  QRectF _place;
  Claim _claim = Claim::Makeshift;
  bool _seeksTile = true;
  bool _active = false;
  bool _reveals = true;
  bool _settleQueued = false;
};
