/*
 * Fills the page that is seen before a search with genres and the top films and series, and keeps
 * the recent queries. load() starts three independent loads under one turn, so a later load()
 * makes whatever is still under way come to nothing.
 */
#include "search/search_start.h"

#include "arranger/category_opener.h"
#include "curation/top_ten.h"
#include "store/store.h"

void SearchStart::load() {
  const auto wanted = _turn.next();
  const QString sourceId = Store::get().sources().currentId();
  const Audience audience = Audience::current();
  whenDone(GenreTiles::load(sourceId, audience), [=, this](const QList<GenreTile>& tiles) {
    if (!wanted()) return;
    std::vector<GenreRow> rows;
    for (const GenreTile& tile : tiles) rows.push_back({tile.label, tile.categoryId, tile.covers});
    _genres.show(std::move(rows));
  });
  for (const MediaKind kind : {MediaKind::vod, MediaKind::series})
    whenDone(TopTen::of(sourceId, kind, audience), [=, this](const Cards& cards) {
      if (wanted()) (kind == MediaKind::vod ? _topFilms : _topSeries).show(cards);
    });
  // recent() is reckoned at each call from the profile's notes and the current audience, so a
  // change of audience needs this signal too.
  emit recentChanged();
}

QStringList SearchStart::recent() const {
  return Audience::current().permitted(Store::get().profileNotes().recentSearches());
}

void SearchStart::remember(const QString& query) {
  Store::get().profileNotes().addRecentSearch(query);
  emit recentChanged();
}

void SearchStart::clearRecent() {
  Store::get().profileNotes().clearRecentSearches();
  emit recentChanged();
}

void SearchStart::openGenre(int row) {
  // The genre tiles open as film categories, whatever kind the user looks for next.
  CategoryOpener::get().open(MediaKind::vod, _genres.at(row).categoryId);
}
