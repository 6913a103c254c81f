#pragma once

#include "base/waiting.h"

#include <memory>

/// What the system shows outside the program's window. Its texts are plain.
struct Notice {
  int id = 0; ///< a notice takes the place of an earlier one with the same id
  QString title;
  QString body;
};

/// The system's own service for notices. Interface thread only.
class NoticeDesk {
public:
  /// The desktop's service on the session bus, or the notification area of Windows.
  static std::unique_ptr<NoticeDesk> ofThisSystem();
  virtual ~NoticeDesk() = default;

  /// False when the system has no such service now.
  virtual QCoro::Task<bool> isOpen() = 0;
  /// False when it wasn't taken.
  virtual QCoro::Task<bool> show(Notice notice) = 0;
  virtual void withdraw(int id) = 0;
};
