#pragma once

#include "base/turn.h"
#include "base/waiting.h"
#include "store/audience.h"

#include <QObject>

/// The titles of all sources that the viewer can go on with. A child's are judged by their
/// categories too, which the stored titles know: they come, or go, a moment after `read`.
class Resumable : public QObject {
  Q_OBJECT

public:
  using QObject::QObject;

  /// Reads the history anew.
  const QList<WatchEntry>& read(const Audience& audience);
  [[nodiscard]] const QList<WatchEntry>& entries() const { return _entries; }

signals:
  /// A child's titles have been judged.
  void changed();

private:
  QCoro::Task<> judge(QList<WatchEntry> begun);

  QList<WatchEntry> _entries;
  Turn _reading;
};
