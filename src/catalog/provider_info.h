#pragma once

#include "base/result.h"
#include "base/waiting.h"
#include "media/episode.h"
#include "store/source.h"

/// What a provider tells about one title. However many views ask, it is asked once: answers are
/// remembered for some minutes, and those about films lie on the disk for two weeks.
/// Interface thread only.
namespace ProviderInfo {

// A film's "info" object, for `MediaMeta`; null when there is none. Only panels have one.

/// From the disk alone.
QCoro::Task<Json> storedFilm(Source source, QString id);
/// From the provider.
QCoro::Task<Json> freshFilm(Source source, QString id);
/// From the disk if it is there, else from the provider.
QCoro::Task<Json> film(Source source, QString id);

/// A failure, or an answer without episodes, is not remembered.
QCoro::Task<Result<SeriesBundle>> series(const Source& source, const QString& id);

} // namespace ProviderInfo
