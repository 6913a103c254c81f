/*
 * Finds a second film among the similar titles and announces it in two steps. The pair of titles
 * is shown at once; the total length follows when the second film's runtime has been looked up, or
 * stays empty if it can't be found.
 */
#include "details/film/double_feature.h"

#include "media/quality.h"
#include "metadata/tmdb.h"
#include "profiles/age_gate.h"
#include "store/store.h"
#include "ui/texts/i18n.h"

std::optional<AvailableTitle> DoubleFeature::companionOf(const QList<AvailableTitle>& similar,
                                                         const QSet<QString>& finishedIds,
                                                         const QString& filmId) {
  for (const AvailableTitle& title : similar) {
    // Every id of the card is compared, so a film finished under another of its ids is passed over
    // too.
    const QSet<QString> ids = title.group.item.allIds();
    if (title.group.item.kind == MediaKind::vod && !ids.contains(filmId) &&
        !ids.intersects(finishedIds))
      return title;
  }
  return std::nullopt;
}

QCoro::Task<> DoubleFeature::find(MediaItem film, int minutes, QList<AvailableTitle> similar) {
  if (Audience::current().isKids() || AgeGate::limit() > 0) co_return;
  const auto found =
      companionOf(similar, Store::get().history().finishedIds(MediaKind::vod), film.id);
  if (!found) co_return;
  _companion = found->group;
  _titles = Quality::cleanTitle(film.name) + " + " + Quality::cleanTitle(_companion->item.name);
  emit changed();
  if (minutes <= 0) co_return;

  // Taken before the first wait, as the object may be gone when the lookups return.
  const auto alive = _life.now();
  TmdbDetail second = co_await Tmdb::match(found->ref.title, found->ref.year, "movie");
  // A second try, with the item itself instead of the title and year.
  if (!second.found) second = co_await Tmdb::matchItem(found->group.item);
  if (!alive() || second.runtime <= 0) co_return;
  // For example, 110 and 125 minutes make 235, shown as 3 h 55.
  _minutes = minutes + second.runtime;
  emit changed();
}

QString DoubleFeature::length() const {
  if (_minutes <= 0) return {};
  return I18n::l("%1 au total", "%1 in all").arg(durationLabel(_minutes));
}
