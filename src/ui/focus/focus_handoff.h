#pragma once

#include <QJSValue>
#include <QObject>
#include <QQuickItem>
#include <functional>

#include "base/clock.h"

/// Moves the focus to something that may not be there yet, such as the first row of a list that
/// still loads. It looks for about 15 s; any key, click or turn of the wheel calls it off.
class FocusHandoff : public QObject {
  Q_OBJECT
  QML_ELEMENT

public:
  /// Gives a tile, a list (its current row is meant), any item with tiles in it, or null.
  using Finder = std::function<QQuickItem*()>;
  /// Whether the hand-off is still wanted.
  using Condition = std::function<bool()>;

  explicit FocusHandoff(QObject* parent = nullptr);

  /// Replaces the pending request.
  void request(Finder finder, Condition condition = {});
  /// The same for QML: `handoff.request(() => list)`.
  Q_INVOKABLE void request(const QJSValue& finder, const QJSValue& condition = {});
  Q_INVOKABLE void cancel();
  /// Whether the user has acted since the last request, and so chosen a place for the focus.
  Q_INVOKABLE bool isCalledOff() const { return _calledOff; }
  /// Looks at once, for whoever knows that what is awaited has just come.
  Q_INVOKABLE void attempt();

private:
  Finder _finder;
  Condition _condition;
  int _tries = 0;
  bool _calledOff = false;
  Timer _retry;
};
