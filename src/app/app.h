#pragma once

#include "base/waiting.h"

class Appearance;
class BootPreload;
class DeferredWork;
class Gates;
class Lifecycle;
class QQmlApplicationEngine;
class QQuickWindow;

/// The program: it starts its services in their order, opens the window and owns what runs beside
/// it. One per process.
class App {
public:
  /// `exit` ends the process, after the window was closed and everything is saved.
  explicit App(std::function<void()> exit);
  ~App();

  /// Done when the window is shown.
  QCoro::Task<> start();
  /// Null before that.
  QQuickWindow* window() const { return _window; }
  /// For a user who has started the program a second time.
  void comeToFront();

private:
  void startDiagnostics();
  void openWindow();

  std::function<void()> _exit;
  std::unique_ptr<Appearance> _appearance;
  std::unique_ptr<BootPreload> _bootPreload;
  std::unique_ptr<QQmlApplicationEngine> _engine;
  QQuickWindow* _window = nullptr;
  std::unique_ptr<Gates> _gates;
  std::unique_ptr<Lifecycle> _lifecycle;
  std::unique_ptr<DeferredWork> _deferredWork;
  Millis _startedAt = Clock::steady();
};
