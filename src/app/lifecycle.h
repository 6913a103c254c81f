#pragma once

#include "base/waiting.h"

#include <QObject>

class QWindow;

/// Listens to the system: coming to the front, going away, running short of memory, and the request
/// to close the window or to end the process.
class Lifecycle : public QObject {
public:
  enum class State { Resumed, Inactive, Hidden };

  Lifecycle(QWindow& window, std::function<void()> exit);

private:
  bool eventFilter(QObject* window, QEvent* event) override;
  void follow();
  void enter(State state);
  void askProfileAfterLongAway(Millis away);
  void close();

  QWindow& _window;
  std::function<void()> _exit;
  State _state = State::Resumed;
  std::optional<qint64> _awayAt; ///< by the date, which also runs while the computer sleeps
  Timer _memoryWatch;
};
