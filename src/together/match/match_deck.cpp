/*
 * Turns rated films from the candidate pool into posters: draw() makes a host's deck, and admit()
 * filters one that came from another device. Both go through postersOf(), so they share its rule
 * about covers.
 */
#include "together/match/match_deck.h"

#include "store/audience.h"
#include "store/store.h"
#include "taste/candidate_pool.h"

namespace {

constexpr int bestRatedCount = 120;
constexpr qsizetype deckSize = 20;

QCoro::Task<Result<QList<Room::Poster>>> postersOf(QCoro::Task<Result<Cards>> drawing) {
  const auto cards = co_await std::move(drawing);
  if (!cards) co_return cards.failure();
  QList<Room::Poster> posters;
  for (const VariantGroup& card : *cards) {
    const MediaItem& film = card.item;
    // Posters are sent to the other device, so a film whose cover address holds a secret of one of
    // the sources is left out.
    if (!StreamLink::holdsSecret(film.cover, Store::get().sources().all()))
      posters.append({film.id, film.name, film.cover});
  }
  co_return posters;
}

} // namespace

QCoro::Task<Result<QList<Room::Poster>>> MatchDeck::draw() {
  const auto best = co_await postersOf(CandidatePool(MediaKind::vod).bestUnseen(bestRatedCount));
  if (!best) co_return best.failure();
  // Shuffles before cutting: 20 out of up to 120, and fewer if there are fewer.
  co_return inRandomOrder(*best).mid(0, deckSize);
}

QCoro::Task<QList<Room::Poster>> MatchDeck::admit(QList<Room::Poster> posters) {
  const Audience audience = Audience::current();
  posters.removeIf([&](const Room::Poster& poster) { return !audience.allows(poster.name); });
  if (!audience.isKids()) co_return posters;

  // Also what it has seen: the other device doesn't know.
  const CandidatePool pool(MediaKind::vod);
  // If the own catalog can't be read, the list is empty and a child is shown nothing.
  const auto own = (co_await postersOf(pool.bestRated(bestRatedCount))).valueOr({});
  QList<Room::Poster> admitted;
  for (const Room::Poster& poster : posters)
    if (const auto known = std::ranges::find(own, poster.id, &Room::Poster::id); known != own.end())
      admitted << *known;
  co_return admitted;
}
