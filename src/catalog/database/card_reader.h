#pragma once

#include "catalog/catalog_values.h"
#include "catalog/database/catalog_schema.h"

/// The card has the title of an item that was kept, though other rules may have read its name.
bool isCardOf(const VariantGroup& card, const MediaItem& kept);

/// Finds the cards of one kind that an audience sees. An answer is only good when the connection's
/// `outcome` is. `CatalogDb` tells what each question means.
class CardReader {
public:
  CardReader(Sqlite& db, MediaKind kind, const Audience& audience);

  Cards page(const PageQuery& query) const;
  /// How many cards all pages have together; the query has no text.
  int count(const PageQuery& query) const;
  /// The search in another source: similar titles only stand in when none matches.
  Cards search(const QString& query, int limit) const;

  CuratedRows curated(RowLanguage language, int limit) const;
  Cards latest(RowLanguage language, int limit) const;
  Cards seasonal(const SeasonalQuery& query, RowLanguage language) const;

  /// Looks at both kinds unless one is given. `clean` is a `normTitle`.
  static std::optional<VariantGroup> find(Sqlite& db, const Audience& audience,
                                          const QString& clean, const QString& year,
                                          std::optional<MediaKind> kind);
  std::optional<VariantGroup> groupOf(const QString& versionId) const;
  std::optional<VariantGroup> recognize(const MediaItem& kept) const;
  std::optional<VariantGroup> onceCalled(const QString& name) const;
  std::optional<VariantGroup> counterpartOf(const MediaItem& title) const;

private:
  /// Of this year, or else one of which no year is known.
  std::optional<VariantGroup> cardOfYear(const QString& clean, const QString& year) const;
  /// A query that must look at every card goes through the index of titles, which SQLite would not
  /// choose by itself.
  enum class Way { ByAnyIndex, ThroughTitles };

  // A condition is empty or begins with " AND ".
  [[nodiscard]] Cards select(const Sql& condition, const Sql& order, int limit, int offset = 0,
                             Way way = Way::ByAnyIndex) const;
  Sql isSeen() const;
  Sql filtersOf(const PageQuery& query) const;
  Sql outside(const CategoryIds& hidden) const;
  /// All versions lie in fit categories, or one lies in an offered one. That a horror film stands
  /// among a studio's family films as well opens nothing.
  Sql fitFor(const CategoryIds& offered, const CategoryIds& fit) const;
  /// Not adult, and in the language if at least `enough` of the cards `among` are.
  Sql suitedTo(RowLanguage language, int enough, const Sql& among = {}) const;
  QList<Saga> sagas(const Sql& suited) const;

  Sqlite& _db;
  QString _kind;
  KindStamps _stamps;
  Sql _seen; ///< the audience's condition, which is part of every query
};
