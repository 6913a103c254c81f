/*
 * Leads an evening from the three answers to one proposed title. Completed answers start gather(),
 * which reads the candidates and hands them to propose(); that turns the circle of candidates,
 * shows the first and fills in its details later. On a short evening, films over the limit are
 * taken out on the way, by what is stored or by asking the provider. Each gathering or proposal
 * takes a new turn of `_proposal`, and work that finds its turn over after a wait stops without
 * touching the state.
 */
#include "taste/tonight/tonight.h"

#include "backend/backend.h"
#include "base/endpoints.h"
#include "cards/open_title.h"
#include "catalog/catalog_db.h"
#include "catalog/catalog_import.h"
#include "catalog/provider_info.h"
#include "media/media_meta.h"
#include "playback/open_player.h"
#include "store/store.h"
#include "taste/taste_profile.h"
#include "trailers/trailer_viewing.h"
#include "trailers/youtube_resolver.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"
#include "ui/texts/format.h"
#include "ui/texts/i18n.h"

namespace {
constexpr int shortEveningMinutes = 105;
/// The one that is shown, and those that it is compared with.
constexpr qsizetype mostPicks = 4;
constexpr int mostAsked = 24;
} // namespace

Tonight::Tonight(QObject* parent) : QObject(parent) {
  connect(&_questions, &TonightQuestions::completed, this, [this] { detach(gather()); });
  connect(&_questions, &TonightQuestions::changed, this, &Tonight::changed);
  // Films that are stored later can fill an evening that had nothing to propose; one that already
  // proposes is not disturbed.
  connect(&CatalogImport::get(), &CatalogImport::stored, this, [this] {
    if (stage() == Empty) detach(gather());
  });
}

// Worked out from the state each time, so stepping back to a question gives `Asking` at once, even
// with candidates still held.
Tonight::Stage Tonight::stage() const {
  if (_questions.step() != TonightQuestions::Answered) return Asking;
  if (_isGathering) return Gathering;
  return _candidates.isEmpty() ? Empty : Proposing;
}

bool Tonight::hasTrailers() {
  return Endpoints::get().hasBackend() && YouTubeResolver::isAvailable();
}

QCoro::Task<> Tonight::gather() {
  // A new turn, so an earlier gathering or proposal that is still waiting gives up.
  const auto wanted = _proposal.next();
  _isGathering = true;
  _areAllTooLong = false;
  const TonightWish wish = _questions.wish();
  const TonightFinds found = co_await tonightCandidates(wish);
  const bool hasCatalog =
      co_await CatalogDb::hasCatalog(Store::get().sources().currentId(), wish.kind);
  if (!wanted()) co_return;
  _candidates = found.cards;
  _fitting.clear();
  _hasCatalog = hasCatalog;
  _isForChild = Audience::current().isKids();
  _isOffMood = found.isOffMood;
  // `_isGathering` stays set until propose() has looked at the lengths, so the screen doesn't show
  // a film that may yet be taken out.
  co_await propose(0);
}

QCoro::Task<> Tonight::propose(qsizetype place) {
  const auto wanted = _proposal.next();
  const bool hasFilms = !_candidates.isEmpty();
  // Place 1 needs two films that fit, the current one and the next.
  co_await settleFirst(place + 1);
  if (!wanted()) co_return;
  _isGathering = false;
  // There were films before the check and none after it, so length alone emptied the list.
  _areAllTooLong = hasFilms && _candidates.isEmpty();
  if (_candidates.isEmpty()) co_return emit changed();

  // The remainder keeps the place valid when the list has shrunk. From A, B, C, place 1 gives B,
  // C, A; with a single film left, it is shown again.
  const auto chosen = _candidates.begin() + place % _candidates.size();
  std::rotate(_candidates.begin(), chosen, _candidates.end());
  const MediaItem item = _candidates.first().item;
  const Source* source = Store::get().sources().current();
  _shown = {item, {ShownTitle::starsOf(item)}};
  if (item.kind == MediaKind::series) _shown.facts << I18n::l("Série", "TV series");
  // An empty plot means that there is nothing more to load, while an unset one means that it is
  // still to come.
  if (item.kind == MediaKind::series || !source) _shown.plot = QString();
  emit changed();
  if (_shown.plot) co_return;

  const Json info = co_await ProviderInfo::film(*source, item.id);
  if (!wanted()) co_return;
  const MediaMeta meta = MediaMeta::fromInfo(info);
  _shown.plot = MediaMeta::plotOf(info);
  // The provider's rating replaces the catalogue's, but only if it has one.
  if (meta.rating > 0) _shown.facts = {ShownTitle::stars(meta.rating)};
  if (const int minutes = meta.seconds / 60; minutes > 0)
    _shown.facts << Format::shortLength(minutes);
  emit changed();
  // Looked up while this one is read, the next comes at once.
  co_await leaveOutLongFilms(mostPicks);
}

// When the questions run out, the films nobody looked at are removed, as they may be too long. The
// look-ahead at the end of propose() calls leaveOutLongFilms() directly and so keeps them for
// later.
QCoro::Task<> Tonight::settleFirst(qsizetype count) {
  const auto wanted = _proposal.now();
  if (co_await leaveOutLongFilms(count) || !wanted()) co_return;
  _candidates.removeIf(
      [this](const VariantGroup& card) { return !_fitting.contains(card.item.id); });
  emit changed();
}

QCoro::Task<bool> Tonight::leaveOutLongFilms(qsizetype count) {
  const Source* current = Store::get().sources().current();
  if (!_questions.isShortOfTime() || !current) co_return true;
  // A copy, because the selected source may change during the waits below.
  const Source source = *current;
  const auto wanted = _proposal.now();
  const qsizetype before = _candidates.size();
  int asked = 0;
  qsizetype fitting = 0;
  while (fitting < std::min(count, _candidates.size())) {
    const QString id = _candidates[fitting].item.id;
    if (!_fitting.contains(id)) {
      // What is stored is tried first and doesn't count as a question, so a repeated search gets
      // further.
      Json info = co_await ProviderInfo::storedFilm(source, id);
      if (!wanted()) co_return true;
      if (info.is_null()) {
        if (++asked > mostAsked) break;
        info = co_await ProviderInfo::freshFilm(source, id);
        if (!wanted()) co_return true;
      }
      // Whole minutes count: 6359 seconds are 105 and fit, 6360 are 106 and don't. A length of 0
      // passes.
      if (MediaMeta::fromInfo(info).seconds / 60 > shortEveningMinutes) {
        _candidates.removeIf([&](const VariantGroup& card) { return card.item.id == id; });
        // The next film has moved into this place, so `fitting` must not advance.
        continue;
      }
      _fitting << id;
    }
    ++fitting;
  }
  if (_candidates.size() < before) emit changed();
  // False only when a 25th question would have been needed.
  co_return asked <= mostAsked;
}

void Tonight::another() {
  if (stage() != Proposing) return;
  // Has to come before propose(), which replaces `_shown`.
  TasteProfile::recordTitle(_shown.title(), false);
  detach(propose(1));
}

void Tonight::openDetails() const {
  if (stage() == Proposing) detach(openTitle(TitleRequest::of(_candidates.first())));
}

QCoro::Task<> Tonight::play() {
  Store& store = Store::get();
  const Source* source = store.sources().current();
  if (stage() != Proposing || !source) co_return;
  const VariantGroup card = _candidates.first();
  // Watching says more about the mood than picking it, so it adds 2 to the 1 from the answer.
  _questions.recordMood(2);
  if (card.item.kind == MediaKind::series) co_return openDetails();
  // The film's page keeps the age gate.
  if (store.parental().ageLimit(store.profiles().currentId()) > 0)
    co_return co_await openTitle({.item = card.item, .versions = card.versions, .autoplay = true});

  const auto wanted = _proposal.now();
  auto asking = playRequestFor(*source, card.item);
  // A spinner appears only if the request isn't ready yet. Dismissing it calls the playback off.
  std::optional<BusyDialog> spinner;
  if (!asking.isReady()) spinner.emplace();
  const PlayRequest request = co_await std::move(asking);
  if (!wanted() || (spinner && spinner->wasDismissed())) co_return;
  spinner.reset();
  if (!request.hasStream())
    co_return showToast(I18n::l("Lecture impossible — la source ne répond pas.",
                                "Cannot play — the source is not responding."));
  co_await openPlayer(request);
}

QCoro::Task<> Tonight::lookUpTrailer() {
  const auto wanted = _proposal.now();
  const QString kind = _shown.item.kind == MediaKind::series ? "tv" : "movie";
  const auto found = co_await runWithSpinner(
      withTimeout(Backend::trailer(_shown.title(), I18n::code(), kind), 12s));
  // A cancelled search is left before its value is read; a failed or empty answer ends as an empty
  // address and the message below.
  if (!wanted() || found.cancelled) co_return;
  const QString address =
      YouTubeResolver::watchAddress(found.value->value_or(std::nullopt).value_or(QString()));
  if (address.isEmpty())
    co_return showToast(I18n::l("Bande-annonce introuvable", "Trailer not found"));
  openTrailer(address, _shown.item.cover);
}

QCoro::Task<> Tonight::duel() {
  if (stage() != Proposing || !canCompare()) co_return;
  const QPointer alive(this);
  co_await settleFirst(mostPicks);
  // Checked again, since taking out long films may have left fewer than two.
  if (!alive || !canCompare()) co_return;
  const QVariant winner = co_await Pages::get().open(
      "duel", {{"picks", QVariant::fromValue(_candidates.mid(0, mostPicks))}});
  if (!alive) co_return;
  // Looked up by id, as the circle may have turned or shrunk during the duel. Without a match the
  // proposal stays as it was.
  const auto card = std::ranges::find(std::as_const(_candidates), winner.toString(),
                                      [](const VariantGroup& it) { return it.item.id; });
  if (card == _candidates.cend()) co_return;
  _questions.recordMood(2);
  co_await propose(card - _candidates.cbegin());
}
