#pragma once

#include "app/app.h"
#include "journeys/harness/moving_in.h"
#include "support/waits.h"
#include "ui/pages/pages.h"
#include "ui/testing/remote.h"

/// The whole program in a window, beside the peers, with a remote control. One per process.
///
///     Journey tv;
///     tv.moveIn({.sources = {sourceOf(tv.peers.panel())}});  // left out: a first start
///     tv.start();
///     ASSERT_TRUE(tv.choose("All channels"));
///     tv.picture("live-list");
///
/// The interface speaks English, and has full effects; only under the sanitizers, and when no
/// pictures are taken, are they reduced. With TAVLO_PICTURES=folder they are saved there; with
/// QT_SCALE_FACTOR=1.5 they are those of a television.
class Journey : public Remote {
public:
  explicit Journey(const Peers::Options& options = {});
  ~Journey();

  /// Before `start`: the household has no backend, only its providers.
  void withoutBackend();
  /// Sets the household up, as an earlier run would have left it. It starts on live TV unless its
  /// settings name another "start_screen".
  void moveIn(const Home& home);
  /// Plays `script` (see script.h) in a process of its own on the same data folder, before `start`.
  /// The process then closes its window, unless the script has killed it. False when a step failed.
  bool earlierRun(const QStringList& script);

  enum class Splash { Skip, Watch };
  void start(Splash splash = Splash::Skip, QSize size = {1280, 720});
  /// Asks the window to close; true once the program would have ended.
  [[nodiscard]] bool close();

  /// Waits until the page of that name is on top.
  [[nodiscard]] bool waitForPage(const QString& name) const;
  bool showsSplash() const { return window().property("showsSplash").toBool(); }
  void picture(const QString& name) const;
  QQuickWindow& window() const { return *_app.window(); }

  Peers peers;

private:
  bool _hasExited = false;
  App _app{[this] { _hasExited = true; }};
};

/// Sets up a process for a program that is driven from outside: no sound, an English system.
void prepareUnattendedRun();
/// Starts `app`, sizes its window and gives the remote control for it.
Remote startUnattended(App& app, Journey::Splash splash, QSize size);
