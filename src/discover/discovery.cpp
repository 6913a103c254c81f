/*
 * Decides which discover tiles are offered, opens them, and fetches the posters and channels that
 * decorate them. The constructor decorates once and again whenever the audience changes; a stored
 * import counts only while there are no covers yet. Posters and channels arrive separately, and
 * each announces itself with changed().
 */
#include "discover/discovery.h"

#include "catalog/catalog_import.h"
#include "curation/recently_added.h"
#include "discover/feed/trailer_pool.h"
#include "discover/surprise.h"
#include "discover/tonight/tonight_tv.h"
#include "metadata/tmdb.h"
#include "store/store.h"
#include "ui/pages/pages.h"

Discovery::Discovery(QObject* parent) : QObject(parent) {
  _gate.follow(Store::get(), {&Store::audienceChanged}, [this] { decorate(); });
  connect(&CatalogImport::get(), &CatalogImport::stored, this, [this] {
    if (_covers.isEmpty()) decorate();
  });
  decorate();
  detach(TrailerPool::warmUp());
}

QStringList Discovery::offers() {
  QStringList all{"tonight", "tonight_tv"};
  if (Tmdb::isAvailable()) all << "surprise";
  if (TrailerPool::isAvailable()) all << "trailer_feed";
  return all;
}

void Discovery::open(const QString& offer) {
  // This page needs picks to show, so they are gathered first and offerPicks() opens it.
  if (offer == u"surprise") return detach(offerSurprise());
  Pages::get().push(offer);
}

void Discovery::decorate() {
  const Source* source = Store::get().sources().current();
  if (!source) return;
  // Both answers share this turn, so those of an earlier decorate() can't overwrite newer ones.
  const auto wanted = _turn.next();
  whenDone(RecentlyAdded::films(source->id, Audience::current()), [=, this](const Cards& films) {
    if (!wanted()) return;
    _covers.clear();
    // The cut comes before the test for a cover, so 30 films may give fewer posters.
    for (const VariantGroup& film : films.mid(0, 30))
      if (!film.item.cover.isEmpty()) _covers << film.item.cover;
    emit changed();
  });
  whenDone(TonightTv::channelsOf(*source), [=, this](const Result<QList<MediaItem>>& channels) {
    if (!wanted()) return;
    _channels.clear();
    for (const MediaItem& channel : channels.valueOr({}).mid(0, 6))
      _channels << QVariant::fromValue(channel);
    emit changed();
  });
}
