#pragma once

#include <QLocalServer>
#include <chrono>
#include <functional>

/// Keeps a second process out of a data folder: each would overwrite what the other has saved.
class SingleInstance {
public:
  /// `onKnock` runs whenever another process has asked for the folder.
  SingleInstance(const QString& folder, std::function<void()> onKnock);
  ~SingleInstance();
  Q_DISABLE_COPY_MOVE(SingleInstance)

  /// False when another process holds the folder. That one is told, and gets `patience` to finish
  /// closing. A folder in which no lock can be made keeps nobody out.
  [[nodiscard]] bool claim(std::chrono::milliseconds patience);

private:
  [[nodiscard]] bool tryLock();

  QString _doorName;
  QString _lockPath;
  /// An open file that the system locks and, with the process, unlocks. What it holds doesn't
  /// matter, so a full disk can't leave a lock behind or keep one from being made.
  std::intptr_t _lock = -1;
  QLocalServer _door;
};
