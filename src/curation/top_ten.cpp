#include "curation/top_ten.h"

#include "curation/matched_cards.h"
#include "metadata/available_titles.h"
#include "metadata/tmdb.h"

namespace {

QCoro::Task<Cards> playableChart(QString sourceId, MediaKind kind, Audience audience) {
  const auto chart = co_await Tmdb::trending(kind);
  const auto titles = co_await availableTitles(sourceId, chart, audience);
  Cards cards;
  for (const AvailableTitle& title : titles)
    if (title.group.item.kind == kind) cards << title.group;
  co_return cards.size() < 5 ? Cards() : cards.mid(0, 10);
}

} // namespace

QCoro::Task<Cards> TopTen::of(QString sourceId, MediaKind kind, Audience audience) {
  static MatchedCards<Cards> charts(
      [](const Cards& cards) { return cards.isEmpty() ? keep::never : Millis(24h); });
  return charts.get(sourceId + u'|' + kindName(kind), audience,
                    [&] { return playableChart(sourceId, kind, audience); });
}
