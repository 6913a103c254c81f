#include "taste/quiz/taste_quiz.h"

#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "metadata/tmdb.h"
#include "store/store.h"
#include "taste/candidate_pool.h"
#include "taste/genres.h"
#include "taste/taste_profile.h"

namespace {
constexpr int readPerGenre = 40;
constexpr int cardsPerGenre = 4;
constexpr int mostQuizCards = 24;
} // namespace

TasteQuiz::TasteQuiz(QObject* parent) : QObject(parent) {
  connect(&CatalogImport::get(), &CatalogImport::stored, this, [this] {
    if (stage() == Empty) detach(deal());
  });
  detach(deal());
}

QCoro::Task<> TasteQuiz::deal() {
  const auto wanted = _life.next();
  const CandidatePool pool(MediaKind::vod);
  const auto categories = co_await pool.categories();
  std::vector<std::pair<QString, QCoro::Task<Result<Cards>>>> pages;
  for (const Genre& genre : quizGenres())
    if (const auto fitting = CandidatePool::matching(categories, genre.genres); !fitting.isEmpty())
      pages.emplace_back(genre.stored,
                         pool.bestRated(readPerGenre, inRandomOrder(fitting).first().id));

  QList<Card> cards;
  for (auto& [genre, page] : pages) {
    const Cards films = inRandomOrder((co_await std::move(page)).valueOr({}));
    for (const VariantGroup& film : films.mid(0, cardsPerGenre))
      if (std::ranges::none_of(cards, [&](const Card& it) { return it.item.id == film.item.id; }))
        cards.append({film.item, genre});
  }
  const bool hasCatalog =
      co_await CatalogDb::hasCatalog(Store::get().sources().currentId(), MediaKind::vod);
  if (!wanted()) co_return;
  _hasCatalog = hasCatalog;
  _cards = inRandomOrder(cards).mid(0, mostQuizCards);
  _isDealt = true;
  detach(describe(0));
  detach(describe(1));
  emit changed();
}

QCoro::Task<> TasteQuiz::describe(int place) {
  if (place >= count() || std::exchange(_cards[place].wasLookedUp, true)) co_return;
  const auto alive = _life.now();
  const TmdbDetail detail = co_await Tmdb::matchItem(_cards[place].item);
  if (!alive()) co_return;
  _cards[place].detail = detail;
  emit changed();
}

void TasteQuiz::answer(Verdict verdict) {
  if (stage() != Asking) return;
  if (verdict != NeverSeen) {
    TasteProfile::recordTitle(shown().title(), verdict == Loved);
    TasteProfile::recordGenres({_cards[_place].genre}, verdict);
    ++(verdict == Loved ? _loved : _passed);
  }
  ++_place;
  detach(describe(_place + 1));
  emit changed();
  emit advanced(verdict);
}

TasteQuiz::Stage TasteQuiz::stage() const {
  if (!_isDealt) return Loading;
  if (_cards.isEmpty()) return Empty;
  return _place < count() ? Asking : Done;
}

ShownTitle TasteQuiz::shown() const {
  const Card card = _cards.value(std::min(_place, count() - 1));
  if (!card.detail) return {card.item, {ShownTitle::starsOf(card.item)}};
  return {card.item, {card.detail->year, ShownTitle::starsOf(card.item)}, card.detail->overview};
}

QString TasteQuiz::genre() const { return genreLabel(_cards.value(_place).genre); }

QString TasteQuiz::topGenres() const {
  QStringList labels;
  for (const QString& genre : TasteProfile::topGenres()) labels << genreLabel(genre);
  return labels.join(u" · "_qs);
}
