#pragma once

#include "base/clock.h"

#include <QString>

/// How a connection has ended.
struct FetchEnd {
  enum Kind {
    Whole,
    Truncated, ///< cut, or silent for too long
    Refused,   ///< nothing came, or a message or a clip in place of the stream
    OtherFile, ///< what is here is part of another file: ask once more, at once
    Status,    ///< see `status`
    Unreachable,
    NoLink,    ///< the provider gave no address
    Taken,     ///< other screens have the account's lines; nothing was asked
    Unsavable, ///< a stream of pieces, or one that doesn't come over HTTP
    DiskFull,
    Unwritable,
    Cancelled,
  };
  Kind kind = Cancelled;
  /// With which the stream was refused; 0 if it wasn't.
  int status = 0;
  /// That weren't here before.
  qint64 bytes = 0;
  Millis lasted{};

  /// Nothing that the provider could send would help.
  bool isOurs() const { return kind == Unsavable || kind == DiskFull || kind == Unwritable; }
  /// One sentence for the user: why it has failed, or what it waits for.
  QString text() const;
  QString textWhileWaiting() const;
};
