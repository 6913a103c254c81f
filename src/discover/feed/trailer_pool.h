#pragma once

#include "base/waiting.h"
#include "catalog/catalog_values.h"

/// The films of the trailer feed, and where their trailers are. Failures read as "none".
namespace TrailerPool {

/// It takes the backend to find a trailer, and yt-dlp to play it.
bool isAvailable();
/// Up to 40 with a cover, drawn once for the current source and viewer.
QCoro::Task<Cards> films();
/// The page of the film's trailer; empty when it has none.
QCoro::Task<QString> trailerOf(MediaItem film);
/// Has that trailer ready to start.
QCoro::Task<> prepare(MediaItem film);
/// Prepares the first three, except in comfort mode.
QCoro::Task<> warmUp();

} // namespace TrailerPool
