#pragma once

#include "catalog/catalog_values.h"
#include "catalog/database/catalog_schema.h"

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

  /// All cards that a title may be which has no id: by its name, and its year if that is known.
  /// Looks at both kinds unless one is given.
  static Cards called(Sqlite& db, const Audience& audience, const MediaItem& title,
                      std::optional<MediaKind> kind);
  /// All cards that a title may be which was kept: the one under its id if that is still the title,
  /// else by the name and all else that is known of it.
  Cards cardsOf(const MediaItem& kept) const;
  std::optional<VariantGroup> groupOf(const QString& versionId) const;
  /// Of "D+ Paper Lanterns", for which the provider writes "D+ - Paper Lanterns (2019)", and of a
  /// name that has its part twice.
  std::optional<VariantGroup> withoutMark(const QString& formerName) const;

private:
  std::optional<VariantGroup> cardWith(const QString& versionId) const;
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
  Audience _viewer;
  Sql _seen; ///< the audience's condition, which is part of every query
};
