#pragma once

#include "base/clock.h"

#include <QObject>

/// Hands a title of the continue-watching list to the home, which may not exist yet. The shell
/// turns to the home when a request is placed, and the home takes it within three minutes.
class WatchNext : public QObject {
  Q_OBJECT

public:
  static WatchNext& get();

  void place(const QString& entryId);
  bool hasPending() const;
  /// The entry's id, once.
  std::optional<QString> takePending();

signals:
  void placed();

private:
  std::optional<QString> _target;
  qint64 _placedAtMs = 0;
};
