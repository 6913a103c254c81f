#include "taste/tonight/tonight.h"

#include "backend/backend.h"
#include "base/endpoints.h"
#include "cards/open_title.h"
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
constexpr int mostSkips = 8;
} // namespace

Tonight::Tonight(QObject* parent) : QObject(parent) {
  connect(&_questions, &TonightQuestions::completed, this, [this] { detach(gather()); });
  connect(&_questions, &TonightQuestions::changed, this, &Tonight::changed);
  connect(&CatalogImport::get(), &CatalogImport::stored, this, [this] {
    if (stage() == Empty) detach(gather());
  });
}

Tonight::Stage Tonight::stage() const {
  if (_questions.step() != TonightQuestions::Answered) return Asking;
  if (_isGathering) return Gathering;
  return _candidates.isEmpty() ? Empty : Proposing;
}

bool Tonight::hasTrailers() {
  return Endpoints::get().hasBackend() && YouTubeResolver::isAvailable();
}

QCoro::Task<> Tonight::gather() {
  const auto wanted = _proposal.next();
  _isGathering = true;
  const Cards found = co_await tonightCandidates(_questions.wish());
  if (!wanted()) co_return;
  _candidates = found;
  _isGathering = false;
  _skipsLeft = mostSkips;
  if (found.isEmpty())
    emit changed();
  else
    co_await propose(0);
}

QCoro::Task<> Tonight::propose(int index, Length length) {
  const auto wanted = _proposal.next();
  _index = index % int(_candidates.size());
  const MediaItem item = _candidates[_index].item;
  const Source* source = Store::get().sources().current();
  _shown = {item, {ShownTitle::starsOf(item)}};
  if (item.kind == MediaKind::series) _shown.facts << I18n::l("Série", "TV series");
  if (item.kind == MediaKind::series || !source) _shown.plot = QString();
  emit changed();
  if (_shown.plot) co_return;

  const Json info = co_await ProviderInfo::film(*source, item.id);
  if (!wanted()) co_return;
  const int minutes = MediaMeta::fromInfo(info).seconds / 60;
  if (length == Length::MustFit && _questions.isShortOfTime() && minutes > shortEveningMinutes &&
      _skipsLeft > 0) {
    --_skipsLeft;
    co_return co_await propose(_index + 1);
  }
  _shown.plot = MediaMeta::plotOf(info);
  if (minutes > 0) _shown.facts << Format::shortLength(minutes);
  emit changed();
}

void Tonight::another() {
  if (stage() != Proposing) return;
  TasteProfile::recordTitle(_shown.title(), false);
  detach(propose(_index + 1));
}

void Tonight::openDetails() const {
  if (stage() == Proposing) detach(openTitle(TitleRequest::of(_candidates[_index])));
}

void Tonight::recordLoved(const MediaItem& item) const {
  TasteProfile::recordTitle(Quality::cleanTitle(item.name), true);
  _questions.recordMood(2);
}

QCoro::Task<> Tonight::play() {
  Store& store = Store::get();
  const Source* source = store.sources().current();
  if (stage() != Proposing || !source) co_return;
  const VariantGroup card = _candidates[_index];
  recordLoved(card.item);
  if (card.item.kind == MediaKind::series) co_return openDetails();
  // The film's page keeps the age gate.
  if (store.parental().ageLimit(store.profiles().currentId()) > 0)
    co_return co_await openTitle({.item = card.item, .versions = card.versions, .autoplay = true});

  const auto wanted = _proposal.now();
  auto asking = playRequestFor(*source, card.item);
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
  const QVariant winner = co_await Pages::get().open(
      "duel", {{"picks", QVariant::fromValue(duelPicks(_candidates, _index))}});
  if (!alive) co_return;
  const auto card = std::ranges::find(std::as_const(_candidates), winner.toString(),
                                      [](const VariantGroup& it) { return it.item.id; });
  if (card == _candidates.cend()) co_return;
  recordLoved(card->item);
  co_await propose(int(card - _candidates.cbegin()), Length::Any);
}
