#pragma once

#include "base/waiting.h"
#include "catalog/catalog_values.h"

/// The answers to the evening's three questions, as far as they choose among titles.
struct TonightWish {
  QStringList keywords{}; ///< of the mood
  bool family = false;
  MediaKind kind = MediaKind::vod;
};

/// What to propose, in a random order but the well rated first; nothing that the profile has
/// passed.
QCoro::Task<Cards> tonightCandidates(TonightWish wish);
