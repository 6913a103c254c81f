#pragma once

#include <functional>
#include <optional>

#include "shell/sections.h"

/// What the download queue is doing, for the chip in the corner of the shell.
struct DownloadActivity {
  enum class State { Idle, Waiting, Downloading };
  State state = State::Idle;
  std::optional<double> progress; ///< 0 to 1; none while the size is unknown
};

/// The services that the shell calls on. What is not set is not done, and not offered.
namespace shellHooks {

/// Calls `tell` now and after every change, as long as `owner` lives.
inline std::function<void(QObject* owner, std::function<void(DownloadActivity)> tell)>
    watchDownloads;

/// Prepares the trailers of the discover section.
inline std::function<void()> warmTrailers;

} // namespace shellHooks
