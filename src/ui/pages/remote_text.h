#pragma once

#include <QObject>

/// Turns what a paired phone sends into input of this device.
class RemoteText : public QObject {
  Q_OBJECT

public:
  static RemoteText& get();

  /// "up", "down", "left", "right", "ok" or "back" acts as that key of the remote control does.
  /// Arrows do nothing while a text is being edited.
  static void injectKey(const QString& name);

signals:
  /// For the screens that have a field for it. The same text may come twice.
  void pushed(const QString& text);
};
