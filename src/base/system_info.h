#pragma once

#include <QString>

#include <optional>

/// What the program knows of the machine it runs on.
namespace SystemInfo {

struct DiskSpace {
  qint64 free = 0;
  qint64 total = 0;
};

/// A desktop is never taken for a television, whatever screen it drives.
constexpr bool isTv() { return false; }

/// Whether the network is paid by volume; a desktop doesn't tell.
constexpr std::optional<bool> isMetered() { return std::nullopt; }

/// The bytes of the drive that holds a folder, which needn't exist yet; none when it can't be told.
std::optional<DiskSpace> diskSpace(const QString& folder);

/// Whether the system asks programs to give memory back. Only Windows does.
bool isMemoryLow();

} // namespace SystemInfo
