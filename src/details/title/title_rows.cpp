/*
 * Turns the database's references into rows of titles that the current source offers, and makes
 * initials for people without a photo.
 */
#include "details/title/title_rows.h"

#include "cards/open_title.h"
#include "catalog/catalog_index.h"
#include "store/store.h"

#include <QTextBoundaryFinder>

void TitleRows::showTitles(const QList<AvailableTitle>& titles) {
  std::vector<TitleRow> rows;
  for (const auto& [group, ref] : titles)
    rows.push_back({itemKey(group.item), group.item, ref.role, ref.rating});
  show(std::move(rows));
}

void TitleRows::open(int row) const {
  if (row >= 0 && row < count()) detach(openTitle({at(row).item}));
}

QCoro::Task<QList<AvailableTitle>> titlesOnOffer(QList<TmdbRef> refs,
                                                 std::optional<MediaKind> kind) {
  const Source* source = Store::get().sources().current();
  if (!source || refs.isEmpty()) co_return QList<AvailableTitle>();
  // The id is copied because the source behind the pointer may change during the waits.
  const QString sourceId = source->id;
  co_await CatalogIndex::ensureLoaded(sourceId);
  co_return co_await availableTitles(sourceId, refs, Audience::current(), kind);
}

QString initialsOf(const QString& name) {
  QString initials;
  // Whole graphemes are taken, so that an accented letter isn't cut apart. "Anna Maria Lind" gives
  // "AM", and a blank name "?".
  for (const QString& word : name.simplified().split(u' ', Qt::SkipEmptyParts).mid(0, 2))
    initials +=
        word.left(QTextBoundaryFinder(QTextBoundaryFinder::Grapheme, word).toNextBoundary());
  return initials.isEmpty() ? u"?"_qs : initials.toUpper();
}
