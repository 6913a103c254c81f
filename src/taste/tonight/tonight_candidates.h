#pragma once

#include "base/waiting.h"
#include "catalog/catalog_values.h"
#include "media/genre_words.h"

/// The answers to the evening's three questions, as far as they choose among titles.
struct TonightWish {
  FilmGenres genres{}; ///< of the mood; none for anything
  bool family = false;
  MediaKind kind = MediaKind::vod;
};

struct TonightFinds {
  Cards cards;
  bool isOffMood = false; ///< no category is of the genres that were wished for
};

/// What to propose, in a random order but the well rated first; nothing that the profile has
/// passed, and no film that it has seen.
QCoro::Task<TonightFinds> tonightCandidates(TonightWish wish);
