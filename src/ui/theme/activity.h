#pragma once

#include "base/clock.h"
#include "ui/theme/shared_singleton.h"

#include <QQuickItem>

#include <functional>

/// Whether somebody is using the program: the last deliberate input, and whether it is in front.
/// It watches from its first use on and never takes an event. Interface thread only.
class UserActivity : public QObject, public SharedSingleton<UserActivity> {
  Q_OBJECT

public:
  static void install() { get(); }
  static void note();
  /// There was input in the last three minutes.
  static bool recent();
  static bool foreground() { return get()._foreground; }

  /// Called on entering or leaving the foreground, and at the first input after a quiet time.
  static inline std::function<void()> onChange;

signals:
  void foregroundChanged();

private:
  friend SharedSingleton;
  UserActivity();
  bool eventFilter(QObject* receiver, QEvent* event) override;
  void setForeground(bool foreground);

  Millis _last = Clock::steady();
  bool _foreground = true;
};

/// Turns true after three minutes without any input, so that decoration can stop while nobody
/// watches. It watches from its first use on.
class UserIdle : public QObject, public SharedSingleton<UserIdle> {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  Q_PROPERTY(bool idle READ idle NOTIFY idleChanged FINAL)

public:
  static void start() { get(); }
  static bool idle() { return get()._idle; }
  static void poke();
  /// Idleness is found only here: whoever animates asks at each of its ticks.
  Q_INVOKABLE static bool check();

signals:
  void idleChanged();

private:
  friend SharedSingleton;
  UserIdle();
  bool eventFilter(QObject* receiver, QEvent* event) override;

  Millis _lastInput = Clock::steady();
  bool _idle = false;
};

/// Put into a component, it tells whether that is really seen: visible, in a program that is in
/// front and not minimised. Periodic work runs only while it is `active`.
class UiActivity : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(bool active READ isActive NOTIFY activeChanged FINAL)

public:
  explicit UiActivity(QQuickItem* parent = nullptr);
  bool isActive() const { return _active; }

signals:
  void activeChanged();

private:
  void componentComplete() override;
  void itemChange(ItemChange change, const ItemChangeData& data) override;
  void recompute();

  bool _active = false;
};
