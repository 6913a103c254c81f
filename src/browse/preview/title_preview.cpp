/*
 * Shows the title on which the focus rests. `pass` restarts a timer, and when it runs out `show`
 * takes what the item itself tells, then starts two independent requests: for the provider's
 * details and for the poster's tint. Both hold the turn they began in, so an answer for an earlier
 * title is dropped.
 */
#include "browse/preview/title_preview.h"

#include "cards/open_title.h"
#include "catalog/provider_info.h"
#include "media/kept_title.h"
#include "metadata/poster_colors.h"
#include "store/store.h"
#include "ui/texts/format.h"

namespace {

QCoro::Task<Json> infoOf(Source panel, MediaItem item) {
  if (item.kind == MediaKind::vod) co_return co_await ProviderInfo::film(panel, item.id);
  const auto series = co_await ProviderInfo::series(panel, item.id);
  co_return series ? series->info : Json();
}

} // namespace

void TitlePreview::passCard(const TitleCard& card) { pass(card.item(), card.sourceId); }

void TitlePreview::pass(const MediaItem& item) { pass(item, Store::get().sources().currentId()); }

void TitlePreview::pass(const MediaItem& item, const QString& sourceId) {
  // Stopped even when the focus is back on the title already shown; otherwise one passed on the
  // way would still replace it.
  _previewTimer.stop();
  if (!KeptTitle::areOne(item, _item) || sourceId != _sourceId)
    _previewTimer.once(rest, [this, item, sourceId] { show(item, sourceId); });
}

void TitlePreview::seed(const TitleCard& card) {
  if (!hasTitle()) show(card.item(), card.sourceId);
}

void TitlePreview::show(const MediaItem& item, const QString& sourceId) {
  // Must precede the requests below, which take the turn that is current when they start.
  _turn.end();
  _item = item;
  _sourceId = sourceId;
  const Json listed = item.raw.toJson();
  _meta = MediaMeta::fromInfo(listed);
  _plot = MediaMeta::plotOf(listed);
  _loading = false;
  detach(askProvider());
  detach(findTint());
  emit titleChanged();
  emit changed();
}

QCoro::Task<> TitlePreview::askProvider() {
  const auto wanted = _turn.now();
  TitleRequest title{.item = _item, .sourceId = _sourceId};
  // A title without a source is looked up first; if it isn't found, what the item told stays.
  if (_sourceId.isEmpty()) {
    const auto found = co_await findListed(_item);
    if (!wanted() || !found) co_return;
    title = *found;
  }
  const SourceList& sources = Store::get().sources();
  const Source* source =
      title.sourceId.isEmpty() ? sources.current() : sources.byId(title.sourceId);
  if (!source || !source->describesTitles()) co_return;
  _loading = true;
  emit changed();
  const Json info = co_await infoOf(*source, title.item);
  if (!wanted()) co_return;
  _loading = false;
  // The provider's details replace the listed ones, but an empty plot doesn't erase a listed plot.
  if (info.is_object()) _meta = MediaMeta::fromInfo(info);
  if (const QString plot = MediaMeta::plotOf(info); !plot.isEmpty()) _plot = plot;
  emit changed();
}

QCoro::Task<> TitlePreview::findTint() {
  const auto wanted = _turn.now();
  const auto tint = co_await DominantColor::of(_item.cover);
  if (!wanted() || !tint) co_return;
  _tint = *tint;
  emit tintChanged();
}

QString TitlePreview::rating() const {
  const double given = _item.ratingOutOfTen();
  return given > 0 ? Format::decimal(given) : QString();
}

QString TitlePreview::facts() const {
  QStringList facts{_meta.releaseDate, _meta.duration};
  // Without this, a title with only a duration would begin with a separator.
  facts.removeAll(QString());
  return facts.join(u"  ·  ");
}
