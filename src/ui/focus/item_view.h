#pragma once

#include <QQuickItem>
#include <optional>
#include <vector>

#include "ui/focus/remote_keys.h"

/// A `ListView` or `GridView`, as far as the focus needs it. Qt's own classes are private, so it
/// is reached through its properties. The header has the index -1, the footer the index `count`.
class ItemView {
public:
  static std::optional<ItemView> of(QQuickItem* item);

  /// The views that `item` lies in, innermost first.
  static std::vector<ItemView> around(QQuickItem* item);

  QQuickItem* item() const { return _view; }
  QQuickItem* currentItem() const;
  int count() const;

  /// The delegate, header or footer that `inner` is or lies in.
  QQuickItem* delegateOf(QQuickItem* inner) const;

  /// None for a delegate that waits to be reused.
  std::optional<int> indexOf(QQuickItem* delegate) const;

  /// The index that lies next to `index` that way.
  [[nodiscard]] std::optional<int> step(int index, Way way) const;

  /// The delegate of `index`; the view scrolls there if it isn't built.
  QQuickItem* build(int index) const;

  /// Makes the row of `inner` the current one, which the view keeps alive and follows.
  void makeCurrent(QQuickItem* inner) const;

  /// Whether `inner` lies in the current row, or in no row at all.
  bool isCurrent(QQuickItem* inner) const;

  /// Takes in the model's changes now and not at the next frame. Delegates may die.
  void layOut() const;

private:
  explicit ItemView(QQuickItem* view) : _view(view) {}

  QQuickItem* part(const char* name) const;
  QQuickItem* itemAt(int index) const;
  std::optional<int> stepInGrid(int index, Way way) const;

  QQuickItem* _view;
};
