#pragma once

#include "catalog/catalog_values.h"
#include "catalog/database/catalog_schema.h"

/// Answers questions about one kind of a catalog. An answer is only good when the connection's
/// `outcome` is. `CatalogDb` tells what each question means.
class CatalogReader {
public:
  CatalogReader(Sqlite& db, MediaKind kind) : _db(db), _kind(kindName(kind)), _stamps(db, kind) {}

  [[nodiscard]] Cards page(const PageQuery& query) const;
  /// The search in another source: similar titles only stand in when none matches.
  [[nodiscard]] Cards search(const QString& query, int limit) const;

  [[nodiscard]] CuratedRows curated(const RowAudience& audience, int limit) const;
  [[nodiscard]] Cards latest(const RowAudience& audience, int limit) const;
  [[nodiscard]] Cards seasonal(const SeasonalQuery& query, const RowAudience& audience) const;

  /// Looks at both kinds. `clean` is a `normTitle`.
  [[nodiscard]] static std::optional<VariantGroup> find(Sqlite& db, const QString& clean,
                                                        const QString& year);
  [[nodiscard]] std::optional<VariantGroup> groupOf(const QString& versionId) const;
  [[nodiscard]] QHash<QString, QString> covers(const QStringList& cardIds) const;
  [[nodiscard]] QHash<QString, int> counts() const;
  [[nodiscard]] QList<Category> categories() const;
  [[nodiscard]] CatalogSignature signature() const;
  [[nodiscard]] bool hasCards() const;
  /// The provider's items that the cards were made of, in the order in which they are stored.
  [[nodiscard]] QList<MediaItem> ungrouped() const;

private:
  /// A query that must look at every card goes through the index of titles, which SQLite would not
  /// choose by itself.
  enum class Way { byAnyIndex, throughTitles };

  // A condition is empty or begins with " AND ".
  [[nodiscard]] Cards select(const Sql& condition, const Sql& order, int limit, int offset = 0,
                             Way way = Way::byAnyIndex) const;
  [[nodiscard]] Sql filtersOf(const PageQuery& query) const;
  [[nodiscard]] Sql visible(const CategoryIds& hidden) const;
  /// Not adult, and in the audience's language if at least `enough` of the cards `among` are.
  [[nodiscard]] Sql suitedTo(const RowAudience& audience, int enough, const Sql& among = {}) const;
  [[nodiscard]] QList<Saga> sagas(const Sql& suited, const Sql& shown) const;

  Sqlite& _db;
  QString _kind;
  KindStamps _stamps;
};
