#include "catalog/catalog_index.h"

#include "catalog/catalog_db.h"

namespace {

/// None also when the catalog can't be asked.
QCoro::Task<std::optional<VariantGroup>> find(QString sourceId, Audience audience,
                                              CatalogIndex::Wanted entry,
                                              std::optional<MediaKind> kind) {
  entry.titles.removeDuplicates();
  entry.titles.removeAll(QString());
  for (const QString& title : std::as_const(entry.titles)) {
    const auto card = co_await CatalogDb::findByClean(sourceId, audience, title, entry.year, kind);
    if (card && *card) co_return *card;
  }
  co_return std::nullopt;
}

} // namespace

QCoro::Task<QList<CatalogIndex::Available>> CatalogIndex::available(QString sourceId,
                                                                    Audience audience,
                                                                    QList<Wanted> list,
                                                                    std::optional<MediaKind> kind) {
  QList<Available> found;
  QSet<QString> metIds;
  // All at once: each answer arrives between two frames, which take their time on a busy home.
  std::vector<QCoro::Task<std::optional<VariantGroup>>> asked;
  for (const Wanted& entry : std::as_const(list))
    asked.push_back(find(sourceId, audience, entry, kind));
  for (qsizetype place = 0; place < list.size(); ++place) {
    auto card = co_await std::move(asked[place]);
    if (!card || metIds.contains(card->item.id)) continue;
    metIds << card->item.id;
    found << Available{std::move(*card), place};
  }
  co_return found;
}

QCoro::Task<> CatalogIndex::ensureLoaded(QString sourceId) {
  for (const MediaKind kind : {MediaKind::vod, MediaKind::series})
    std::ignore = co_await CatalogDb::migrateFromNdjsonIfEmpty(sourceId, kind);
}
