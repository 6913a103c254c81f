/*
 * Fills the cast rail at once, and the similar one after a search of the catalogue.
 */
#include "details/title/title_rails.h"

#include "cards/open_title.h"

QCoro::Task<> TitleRails::show(TmdbDetail detail, MediaKind kind) {
  std::vector<CastRow> cast;
  // The size before each insertion serves as the place: 0, 1, 2 and so on.
  for (const TmdbCast& member : detail.cast)
    cast.push_back({int(cast.size()), member.id, member.name, member.role, member.photo,
                    initialsOf(member.name)});
  _cast.show(std::move(cast));

  const auto alive = _life.now();
  const auto titles = co_await titlesOnOffer(detail.similar, kind);
  // The rails may have gone during the search.
  if (!alive()) co_return;
  _similar.showTitles(titles);
  emit similarFound(titles);
}

void TitleRails::openPerson(int row) const {
  if (row < 0 || row >= _cast.count()) return;
  const CastRow& member = _cast.at(row);
  ::openPerson(member.personId, member.name, member.photo);
}
