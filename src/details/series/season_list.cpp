/*
 * Builds the season chips and episode rows of a series' page from the provider's episodes, the
 * movie database's and the watch history. A new order or the user's choice goes through
 * `select()`, which rebuilds the chips, fills the rows with what is known so far and asks for the
 * season's descriptions in the background. When those arrive, the rows are built again. Each
 * rebuild ends in `changed`, on which the page decides anew what to play.
 */
#include "details/series/season_list.h"

#include "metadata/tmdb.h"
#include "store/store.h"
#include "ui/texts/format.h"
#include "ui/texts/lang_dates.h"

namespace {

/// "5 Mar 2024"; what is no date stays as it is.
QString dateLabel(const QString& text, const QStringList& months) {
  const QDate date = QDate::fromString(text.left(10), Qt::ISODate);
  if (!date.isValid()) return text;
  return u"%1 %2 %3"_qs.arg(date.day()).arg(months.value(date.month() - 1)).arg(date.year());
}

void enrich(EpisodeRow& row, const TmdbEpisode& known, const QStringList& months) {
  if (!known.name.isEmpty()) row.name = known.name;
  if (!known.still.isEmpty()) row.still = known.still;
  row.synopsis = known.overview;
  QStringList facts;
  if (!known.airDate.isEmpty()) facts << dateLabel(known.airDate, months);
  if (known.runtime > 0) facts << u"%1 min"_qs.arg(known.runtime);
  row.facts = facts.join(u"  ·  ");
  if (known.rating > 0) row.rating = Format::decimal(known.rating);
}

} // namespace

void SeasonList::show(EpisodeOrder order) {
  _order = std::move(order);
  const QList<int> seasons = _order.seasons();
  const auto first = std::ranges::upper_bound(seasons, 0);
  // A season that was selected before stays so if the new order has it. Else the first above 0 is
  // taken, then whatever there is: seasons 0, 1, 2 give 1, season 0 alone gives 0, and none gives
  // -1. The search relies on ascending `seasons`.
  select(seasons.contains(_season) ? _season
         : first != seasons.end()  ? *first
                                   : seasons.value(0, -1));
}

void SeasonList::setTmdbId(int id) {
  _tmdbId = id;
  detach(describe(_season));
}

void SeasonList::pick(int season) {
  _picked = true;
  select(season);
}

void SeasonList::select(int season) {
  _season = season;
  std::vector<SeasonChip> chips;
  for (const int number : _order.seasons()) chips.push_back({number, number == season});
  if (chips.size() < 2) chips.clear();
  _chips.show(std::move(chips));
  refresh();
  detach(describe(season));
}

QCoro::Task<> SeasonList::describe(int season) {
  if (_tmdbId <= 0 || season <= 0 || _described.contains(season)) co_return;
  // The empty entry marks the season as asked for, so coming back to it during the wait sends no
  // second request.
  _described.insert(season, {});
  const auto alive = _life.now();
  const auto episodes = co_await Tmdb::season(_tmdbId, season);
  if (!alive()) co_return;
  _described.insert(season, episodes);
  // The user may have gone to another season during the wait; the answer is then kept for later.
  if (season == _season) refresh();
}

void SeasonList::refresh() {
  const WatchHistory& history = Store::get().history();
  const QSet<QString> finished = history.finishedEpisodes();
  QHash<QString, double> progress;
  // An episode takes its progress from the first entry above 2 %; anything less counts as not
  // begun.
  for (const WatchEntry& entry : history.entries())
    if (const QString key = EpisodeItem::keyOf(entry.id);
        entry.progress() > 0.02 && !progress.contains(key))
      progress.insert(key, entry.progress());
  const QList<TmdbEpisode> known = _described.value(_season);
  const QStringList months = LangDates::monthsShort();

  std::vector<EpisodeRow> rows;
  for (const Episode& episode : selected()) {
    const QString id = _order.idOf(episode);
    EpisodeRow& row =
        rows.emplace_back(EpisodeRow{.id = id,
                                     .number = episode.episodeNum,
                                     .name = _order.nameOf(episode),
                                     .still = episode.cover,
                                     .synopsis = episode.plot,
                                     .progress = progress.value(EpisodeItem::keyOf(id)),
                                     .seen = _order.isIn(finished, episode)});
    // Matched by number and not by place, since either list may lack episodes. A row without a
    // match keeps what the provider told.
    const auto match = std::ranges::find(known, episode.episodeNum, &TmdbEpisode::number);
    if (match != known.end()) enrich(row, *match, months);
  }
  _episodes.show(std::move(rows));
  emit changed();
}

std::optional<Episode> SeasonList::episodeAt(int row) const {
  if (row < 0 || row >= _episodes.count()) return std::nullopt;
  return _order.byId(_episodes.at(row).id);
}

std::optional<Episode> SeasonList::nextUnseen() const {
  return _order.firstUnseen(_picked ? selected() : _order.story(),
                            Store::get().history().finishedEpisodes());
}
