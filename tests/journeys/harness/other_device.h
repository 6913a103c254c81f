#pragma once

#include "base/json.h"
#include "peers/peers.h"
#include "support/waits.h"

#include <QCoreApplication>
#include <QProcess>

/// A second whole program, in a process of its own, with a household on the same provider and
/// backend. Its window is offscreen: a display has one focus.
class OtherDevice {
public:
  explicit OtherDevice(const Peers& peers, const QStringList& options = {}) {
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert("QT_QPA_PLATFORM", "offscreen");
    environment.insert("QT_QUICK_BACKEND", "software");
    _process.setProcessEnvironment(environment);
    _process.setProcessChannelMode(QProcess::ForwardedErrorChannel);
    _process.start(QCoreApplication::applicationDirPath() + "/tavlo-look",
                   QStringList{"--driven", "--new-household", "--backend", peers.backendAddress(),
                               "--provider", peers.address()} +
                       options);
  }
  ~OtherDevice() {
    _process.closeWriteChannel();
    if (waitUntil([this] { return _process.state() == QProcess::NotRunning; })) return;
    _process.kill();
    _process.waitForFinished();
  }

  /// Plays steps of script.h; false at the first that fails.
  bool does(const QStringList& steps) {
    return std::ranges::all_of(steps, [this](const QString& step) {
      begin(step);
      return finish();
    });
  }
  /// `does` in two halves, for whoever watches the effect meanwhile.
  void begin(const QString& step) {
    _process.write(step.toUtf8() + '\n');
    _process.waitForBytesWritten();
  }
  bool finish() {
    const auto answered = [this] {
      return _process.canReadLine() || _process.state() == QProcess::NotRunning;
    };
    _state = waitUntil(answered, 200s) ? json::parse(_process.readLine()).value_or(Json()) : Json();
    return json::boolean(json::at(_state, "done"));
  }

  // How it is now.
  bool isPlaying() { return json::boolean(now("playing")); }
  double position() { return json::number(now("position")).value_or(-1); }

private:
  Json now(const char* what) { return does({"wait=0"}) ? json::at(_state, what) : Json(); }

  QProcess _process;
  Json _state;
};
