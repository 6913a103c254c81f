#pragma once

#include "trailers/trailer_stream.h"

/// Finds the streams behind the page of a video, with the program yt-dlp. Answers are remembered
/// for an hour, and a failure reads as "no streams". Interface thread only.
namespace YouTubeResolver {

/// False where yt-dlp isn't installed: no trailer is offered then.
bool isAvailable();
/// The page of a trailer that is named by a video's id or by an address; empty for anything that
/// is neither, such as a file.
QString watchAddress(const QString& reference);

/// `refresh` asks anew, for streams whose addresses have expired.
QCoro::Task<TrailerStreams> candidates(const QString& watchAddress, bool refresh = false);
/// Has the answer ready for later. One page at a time, as long as it is still `wanted` in its turn.
QCoro::Task<> prefetch(QString watchAddress, std::function<bool()> wanted);

} // namespace YouTubeResolver
