#pragma once

#include <QLocalServer>
#include <QLockFile>
#include <chrono>
#include <functional>

/// Keeps a second process out of a data folder: each would overwrite what the other has saved.
class SingleInstance {
public:
  /// `onKnock` runs whenever another process has asked for the folder.
  SingleInstance(const QString& folder, std::function<void()> onKnock);

  /// False when another process holds the folder. That one is told, and gets `patience` to finish
  /// closing. A folder in which no lock can be made keeps nobody out.
  [[nodiscard]] bool claim(std::chrono::milliseconds patience);

private:
  QString _doorName;
  QLockFile _lock;
  QLocalServer _door;
};
