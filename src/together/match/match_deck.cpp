#include "together/match/match_deck.h"

#include "store/audience.h"
#include "store/store.h"
#include "taste/candidate_pool.h"

namespace {

constexpr int bestRatedCount = 120;
constexpr qsizetype deckSize = 20;

QCoro::Task<Result<QList<room::Poster>>> bestRatedPosters() {
  const auto cards = co_await CandidatePool(MediaKind::vod).bestRated(bestRatedCount);
  if (!cards) co_return cards.failure();
  QList<room::Poster> posters;
  for (const VariantGroup& card : *cards) {
    const MediaItem& film = card.item;
    if (!StreamLink::holdsSecret(film.cover, Store::get().sources().all()))
      posters.append({film.id, film.name, film.cover});
  }
  co_return posters;
}

} // namespace

QCoro::Task<Result<QList<room::Poster>>> MatchDeck::draw() {
  const auto best = co_await bestRatedPosters();
  if (!best) co_return best.failure();
  co_return inRandomOrder(*best).mid(0, deckSize);
}

QCoro::Task<QList<room::Poster>> MatchDeck::admit(QList<room::Poster> posters) {
  const Audience audience = Audience::current();
  posters.removeIf([&](const room::Poster& poster) { return !audience.allows(poster.name); });
  if (!audience.isKids()) co_return posters;

  const QList<room::Poster> own = (co_await bestRatedPosters()).valueOr({});
  QList<room::Poster> admitted;
  for (const room::Poster& poster : posters)
    if (const auto known = std::ranges::find(own, poster.id, &room::Poster::id); known != own.end())
      admitted << *known;
  co_return admitted;
}
