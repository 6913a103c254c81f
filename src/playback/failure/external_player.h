#pragma once

#include "sources/lines/provider_lines.h"

#include <QProcess>

/// VLC, where it is installed: the way out for a stream that the engine can't play. It has the
/// account's line until it ends, and goes on when this program does.
class ExternalPlayer : public QProcess {
public:
  /// The program's path; empty when there is none.
  static QString find();

  explicit ExternalPlayer(const LineClaim& claim);
  ~ExternalPlayer() override;

  /// It asks the provider only once, which must have let go of our own stream by then. Where
  /// others keep the line there is nothing to wait for.
  QCoro::Task<> lineFreed();
  /// Starts it on an http address. From then on this object belongs to itself. A command line is
  /// open to every user of the machine, so the address goes through a file of the owner's alone,
  /// which is soon removed.
  [[nodiscard]] static bool open(std::unique_ptr<ExternalPlayer> player, const QString& url,
                                 double start, const QString& title);
  /// The file holds a login. A run that ended by a crash has left it.
  static void removeLeftover();

private:
  LineLease _line;
};
