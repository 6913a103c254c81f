#pragma once

#include "base/address.h"
#include "base/http.h"

/// How long a title whose lookup failed is not asked for again.
constexpr Millis failureMemory = 60s;

/// Asks the backend's proxy of the movie database. A failure is what may be otherwise next time: no
/// answer, 429, 5xx. Any other status than 200 gives none, and a body that isn't JSON gives null.
QCoro::Task<Result<std::optional<Json>>> askMovieProxy(QString path, Address::Query query,
                                                       Millis timeout);
