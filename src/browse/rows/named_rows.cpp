/*
 * Chooses the named rows from the makings and returns them in their default order, without reading
 * the profile's arrangement. Most candidates go through one helper that drops those with too few
 * entries, so the builders can return an empty row when they have nothing to offer. The ids given
 * here are what the arrangement is stored by and what later code looks rows up with.
 */
#include "browse/rows/named_rows.h"

#include "lists/add_to_list.h"
#include "media/episode_item.h"
#include "ui/texts/i18n.h"

namespace {

constexpr int fewestInNamedRow = 5;
constexpr int fewestOfSeason = 6;
constexpr int mostSagas = 40;

/// The others of the category of what was watched last, if the loaded rows hold that title.
CatalogRow becauseYouWatched(const RowMakings& makings) {
  // The first match counts as the last one watched, so the history has to come newest first.
  const auto last = std::ranges::find(makings.history, makings.kind, &WatchEntry::kind);
  if (last == makings.history.end()) return {};
  const bool isEpisode = makings.kind == MediaKind::series;
  const QString id = isEpisode ? EpisodeItem::seriesOf(last->id) : last->id;
  // The watched title may be any version of a card, not just the one the card shows. The same test
  // later removes it from the recommendations.
  const auto isWatched = [&](const VariantGroup& card) {
    return card.item.id == id || std::ranges::count(card.versions, id, &MediaItem::id) > 0;
  };
  for (const Category& category : makings.content.categories.list) {
    const Cards row = makings.content.catRows.value(category.id);
    const auto watched = std::ranges::find_if(row, isWatched);
    if (watched == row.end()) continue;
    // The others come from the category that the card's item names, which can differ from the row
    // it was found in. If that row is not loaded, the result is empty and the row is dropped.
    Cards others = makings.content.catRows.value(watched->item.categoryId);
    others.removeIf(isWatched);
    return {"becauseX",
            I18n::l("Parce que tu as regardé « %1 »", "Because you watched “%1”")
                .arg(watched->item.cardTitle()),
            others};
  }
  return {};
}

CatalogRow sagaRow(const QList<Saga>& sagas) {
  CatalogRow row{"sagas", I18n::l("Sagas et collections", "Sagas & collections")};
  // The limit is applied before empty sagas are skipped, so an empty one among the first 40 still
  // takes a place.
  for (const Saga& saga : sagas.mid(0, mostSagas))
    if (!saga.cards.isEmpty()) row.sagas.push_back({saga.title, saga.cards});
  return row;
}

CatalogRow listRow(const MediaList& list, MediaKind kind) {
  QList<MediaItem> items = list.items;
  // A list may mix films and series. One without a title of this kind ends up empty and gets no
  // row.
  items.removeIf([kind](const MediaItem& item) { return item.kind != kind; });
  return {.id = "list:" + list.id,
          .title = (list.emoji + "  " + listName(list)).trimmed(),
          .cards = singleVersionCards(items),
          .listId = list.id};
}

} // namespace

std::vector<CatalogRow> namedRows(const RowMakings& makings) {
  const CuratedRows& curated = makings.content.curated;
  const bool ofSeries = makings.kind == MediaKind::series;
  std::vector<CatalogRow> rows;
  const auto add = [&](CatalogRow row, int fewest = fewestInNamedRow) {
    // Cards and sagas are counted together because the saga row has no cards, and the other rows
    // have no sagas.
    if (row.cards.size() + std::ssize(row.sagas) >= fewest) rows.push_back(std::move(row));
  };

  // This row is added directly, since its entries live in another model and a count of its cards
  // would give 0.
  if (makings.hasContinue) rows.push_back({"continue", I18n::l("Reprendre", "Continue watching")});
  add({"trending", I18n::l("Top 10 de la semaine", "Top 10 this week"), makings.trending, true});
  add({"season", makings.seasonTitle, makings.seasonal}, fewestOfSeason);
  // The numbers go to this row only when trending is too short to appear. With 4 trending cards
  // this one is ranked, with 5 it is not, so two ranked charts never stand together.
  add({.id = "top10",
       .title = I18n::l("Les mieux notés", "Top rated"),
       .cards = curated.top,
       .ranked = makings.trending.size() < fewestInNamedRow,
       .order = CatalogOrder::Rating});
  add(becauseYouWatched(makings));
  add({.id = "latest",
       .title = ofSeries ? I18n::l("Dernières séries ajoutées", "Recently added series")
                         : I18n::l("Derniers films ajoutés", "Recently added films"),
       .cards = curated.latest,
       .order = CatalogOrder::NewestAdded},
      1); // a short one is the whole catalog
  add({.id = "cinema",
       .title = ofSeries ? I18n::l("Séries les plus récentes", "Newest series")
                         : I18n::l("Dernières sorties au cinéma", "Latest cinema releases"),
       .cards = makings.cinema,
       .order = CatalogOrder::ReleaseDate});
  add(sagaRow(curated.sagas), 1);
  for (const MediaList& list : makings.lists) add(listRow(list, makings.kind), 1);
  return rows;
}

QString organizerLabel(const CatalogRow& row) {
  // The row's own title names the last watched title and changes with it, so the organizer shows a
  // fixed label.
  return row.id == u"becauseX" ? I18n::l("Recommandé pour toi", "Recommended for you") : row.title;
}
