/*
 * Turns a wish into a list of cards to propose. It picks the categories that match the mood, or
 * random ones if none does, reads the best unseen titles of each, and leaves out repeats, passed
 * titles and, for a family, adult ones. The result is shuffled, with the well rated in front.
 */
#include "taste/tonight/tonight_candidates.h"

#include "base/pattern.h"
#include "media/quality.h"
#include "taste/candidate_pool.h"
#include "taste/taste_profile.h"

namespace {

constexpr int mostCategories = 10;
constexpr int readPerCategory = 50;
constexpr double wellRated = 3.5;

/// The versions tell: a card's own name is cleaned, and may have lost the mark.
bool suitsAFamily(const VariantGroup& card) {
  // The mark must stand alone, with no letter or digit beside it, so "Late Show 18+" is caught and
  // "Sussexer" is not.
  static const Pattern adult(
      uR"((?<![\p{L}\p{N}])(18\+|\+18|(xxx|adulte?|porno?|sexe?|sexy|[eé]rotique|erotic|erotik|)"
      uR"(hentai|hardcore|striptease)s?)(?![\p{L}\p{N}]))",
      Pattern::IgnoreCase | Pattern::Unicode);
  const auto isAdult = [](const MediaItem& it) { return adult.test(it.rawName()); };
  return !isAdult(card.item) && std::ranges::none_of(card.versions, isAdult);
}

} // namespace

QCoro::Task<TonightFinds> tonightCandidates(TonightWish wish) {
  const CandidatePool pool(wish.kind);
  const auto all = co_await pool.categories();
  auto chosen = CandidatePool::matching(all, wish.genres);
  const bool isOffMood = wish.genres && chosen.isEmpty();
  if (chosen.isEmpty()) chosen = inRandomOrder(all);

  std::vector<QCoro::Task<Result<Cards>>> pages;
  // Each read starts here and is awaited below, so they overlap. Ten categories of 50 give 500
  // cards at most.
  for (const Category& category : chosen.mid(0, mostCategories))
    pages.push_back(pool.bestUnseen(readPerCategory, category.id));

  const QStringList passed = TasteProfile::passedTitles();
  QSet<QString> taken;
  Cards kept;
  for (auto& page : pages) {
    const Cards cards = (co_await std::move(page)).valueOr({});
    for (const VariantGroup& card : cards) {
      // In each category a series is led by the version that lies there.
      const QString id = card.versions.first().id;
      // The same title may lie in several categories; the first one found is kept.
      if (taken.contains(id) || (wish.family && !suitsAFamily(card)) ||
          passed.contains(Quality::cleanTitle(card.item.name)))
        continue;
      taken << id;
      kept << card;
    }
  }
  kept = inRandomOrder(kept);
  // Stable, so both groups keep their random order. A rating of exactly 3.5 is in the first.
  std::ranges::stable_partition(
      kept, [](const VariantGroup& card) { return card.item.rating >= wellRated; });
  co_return TonightFinds{kept, isOffMood};
}
