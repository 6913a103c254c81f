#pragma once

#include <QByteArray>
#include <QList>
#include <array>

#include "peers/logins.h"

/// An MPEG transport stream that repeats without end. Each round carries later timestamps and
/// continuity counters, so that a player sees one unbroken broadcast.
class LiveLoop {
public:
  /// Every second of the clip starts with the programme table and a key frame, and the table
  /// stands nowhere else.
  explicit LiveLoop(QByteArray clip);

  bool isEmpty() const { return _starts.size() < 2; }
  /// One second of the broadcast.
  QByteArray second(qint64 index) const;
  /// How many bytes lie before a second.
  qint64 offsetOf(qint64 second) const;
  /// The second that holds a byte.
  qint64 secondAt(qint64 offset) const;

private:
  qint64 seconds() const { return _starts.size() - 1; }

  QByteArray _clip;
  /// Where each second starts, and where the last one ends.
  QList<qint64> _starts;
  /// How far each packet id's continuity counter moves in one round.
  std::array<quint8, 8192> _counterSteps{};
};

/// Sends the seconds of a loop, or less of them. What is left is numbered without a gap: the studio
/// leaves it out, and not the line.
class Studio {
public:
  [[nodiscard]] QByteArray send(const LiveLoop& loop, qint64 second, Programme programme);

private:
  struct Packets {
    bool pass = true;
    quint8 count = 0;
  };
  std::array<Packets, 8192> _packets{};
};
