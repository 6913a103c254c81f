/*
 * Turns short lists of titles into catalog items, stores them through CatalogDb and reads a page
 * back as one string that a test can compare with a literal. A test calls storeList first and
 * pageTitles after it. The latter reads sourceId alone, so titles stored under another source
 * don't show up there.
 */
#pragma once

// Small catalogs for the tests of the database.

#include "catalog/catalog_db.h"
#include "media/quality.h"
#include "support/testing.h"

inline const QString sourceId = QStringLiteral("a:b/c");
inline constexpr MediaKind films = MediaKind::vod;

inline const Audience anybody = Audience::unrestricted();

/// An adult who has hidden these categories of films.
inline Audience hiding(const QStringList& keys, bool byName = false) {
  return {ParentalFilter::forAdults(), {}, {{sourceId, {byName, {{{}, keys, {}}}}}}};
}

struct Listed {
  QString name;
  QString category{};
  std::optional<double> rating{};
  QString cover{};
  QString year{};
};

/// The ids are 1, 2, 3 …, and the titles were added in that order.
inline QList<MediaItem> itemsOf(const QList<Listed>& list, MediaKind kind = films) {
  QList<MediaItem> items;
  for (const auto& [name, category, rating, cover, year] : list) {
    // The size is read before the item is appended, so the first title gets 1. The same number
    // serves as "added", which makes the last title of the list the newest.
    const QString id = QString::number(items.size() + 1);
    items << MediaItem{.kind = kind,
                       .id = id,
                       .name = name,
                       .cover = cover,
                       .rating = rating,
                       .categoryId = category,
                       .raw = Json{{"name", name}, {"added", id}, {"year", year}}};
  }
  return items;
}

/// Categories that aren't given are called by their ids.
inline void storeList(const QList<Listed>& list, QList<Category> categories = {},
                      MediaKind kind = films, const QString& source = sourceId) {
  // The id serves as the name too. Titles that share a category add it once per title.
  if (categories.isEmpty())
    for (const Listed& each : list) categories << Category{each.category, each.category};
  ASSERT_TRUE(
      wait(CatalogDb::replaceAll(source, kind, categories, Quality::dedupe(itemsOf(list, kind)))));
}

inline QString titlesOf(const Cards& cards) {
  QStringList titles;
  for (const VariantGroup& card : cards) titles << card.item.name;
  return titles.join(u", ");
}

inline QString pageTitles(const PageQuery& query = {.excludeAdult = false}, MediaKind kind = films,
                          const Audience& audience = anybody) {
  const Result<Cards> cards = wait(CatalogDb::page(sourceId, kind, audience, query));
  // A failed query becomes text as well, so that a comparison with the expected titles shows the
  // reason.
  return cards ? titlesOf(*cards) : "failed: " + cards.failure().detail;
}
