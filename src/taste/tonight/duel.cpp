/*
 * Runs a knockout among the picked cards. `_standing` is a shuffled copy of the picks whose first
 * two entries are the holder and the contender, and each choice removes one of them until one is
 * left. present() also fetches the plots of the two on show, which arrive later and announce
 * themselves through changed().
 */
#include "taste/tonight/duel.h"

#include "cards/open_title.h"
#include "catalog/provider_info.h"
#include "media/media_meta.h"
#include "media/quality.h"
#include "store/store.h"
#include "taste/candidate_pool.h"

namespace {

QCoro::Task<QString> providersPlot(MediaItem item) {
  const Source* source = Store::get().sources().current();
  if (!source) co_return QString();
  if (item.kind != MediaKind::series)
    co_return MediaMeta::plotOf(co_await ProviderInfo::film(*source, item.id));
  const auto series = co_await ProviderInfo::series(*source, item.id);
  co_return series ? MediaMeta::plotOf(series->info) : QString();
}

} // namespace

void Duel::setPicks(const QVariant& picks) {
  _picks = picks.value<Cards>();
  restart();
}

void Duel::restart() {
  _standing = inRandomOrder(_picks);
  present();
}

void Duel::choose(bool holder) {
  if (_standing.size() < 2) return;
  // Removing the holder moves the contender to the left, and the next card becomes the contender
  // in either case.
  _standing.removeAt(holder ? 1 : 0);
  present();
}

void Duel::flipCoin() { choose(QRandomGenerator::global()->bounded(2) == 0); }

void Duel::openWinner() const {
  if (isDecided()) detach(openTitle(TitleRequest::of(_standing.first())));
}

void Duel::present() {
  for (const VariantGroup& card : _standing.mid(0, 2)) detach(fetchPlot(card.item));
  emit changed();
}

QCoro::Task<> Duel::fetchPlot(MediaItem item) {
  if (_plots.contains(item.id)) co_return;
  // The empty entry marks a plot as being fetched, so a holder that stays for several rounds is
  // asked about once.
  _plots.insert(item.id, std::nullopt);
  const auto alive = _life.now();
  const QString plot = co_await providersPlot(item);
  // The duel may have been closed while the provider was answering.
  if (!alive()) co_return;
  _plots.insert(item.id, plot);
  emit changed();
}

QVariant Duel::shownAt(int place) const {
  const MediaItem item = _standing.value(place).item;
  return QVariant::fromValue(ShownTitle{item,
                                        {Quality::yearOf(item), ShownTitle::starsOf(item),
                                         item.raw.text("_q"), item.raw.text("_lang")},
                                        _plots.value(item.id)});
}
