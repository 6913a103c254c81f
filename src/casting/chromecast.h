#pragma once

#include "base/turn.h"
#include "casting/cast_discovery.h"
#include "casting/cast_media.h"
#include "sources/lines/provider_lines.h"

class CastChannel;

/// The one cast of the process. The receiver fetches the stream itself, so a cast holds a line of
/// the provider. It outlives the player that started it, until `stop` or the receiver ends it.
class Chromecast {
public:
  static Chromecast& get();
  /// Searching for receivers isn't switched off.
  static bool isOffered();
  static QCoro::Task<QList<CastDevice>> discover();

  /// Ends the cast before. True once the receiver's player runs and was handed the stream.
  /// `leaveLine` is called where only the viewer's own stream keeps the receiver from a line.
  QCoro::Task<bool> play(CastDevice device, CastMedia media, LineAccount account,
                         std::function<void()> leaveLine = {});
  void stop();

  bool isCasting() const { return _channel != nullptr; }
  const QString& deviceName() const { return _deviceName; }

private:
  /// The default media player, while it runs on the receiver for us.
  struct ReceiverApp {
    std::string session;
    std::string transport;
  };

  Pending<bool> launch(const CastDevice& device);
  Pending<bool> takeLine(const LineClaim& claim, const std::function<void()>& leaveLine);
  void takeStatus(const Json& status);
  void request(const std::string& destination, const char* space, Json message);
  void end();

  CastChannel* _channel = nullptr;
  QString _deviceName;
  std::optional<ReceiverApp> _app;
  Pending<bool> _launched;
  LineLease _lease;
  int _requests = 0;
  Turn _cast;
};
