#pragma once

#include "catalog/catalog_values.h"
#include "catalog/database/sqlite.h"
#include "media/catalog_keys.h"

/// A card as a row of `items`, with all that is derived from it worked out and in UTF-8, so that
/// other threads can do that work while one writes.
struct CardRow {
  static constexpr const char* insertSql =
      "INSERT OR REPLACE INTO items(kind,id,name,clean,lname,cover,ext,rating,cat_id,ts,yr,rd,"
      "adult,saga,fr,en,arch,raw,vars) VALUES(?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?,?)";
  /// The column is 0 for what is for everybody, and 2 where only `isAmongAdults`.
  static constexpr const char* notForAdults = " AND adult<>1";
  /// What `read` reads.
  static constexpr const char* selectSql =
      "SELECT kind, id, name, cover, ext, rating, cat_id, arch, raw, vars FROM items";

  CardRow() = default;
  CardRow(const VariantGroup& card, const CategoryIds& adultCategories);

  void insert(Statement& statement, const std::string& kind) const;
  /// A card whose versions can't be read is its own only version.
  static VariantGroup read(const Statement& row);
  /// The provider's items that the card of this row was made of.
  static QList<MediaItem> readUngrouped(const Statement& row);

  std::string id;
  std::string name;
  std::string clean;
  std::string lowerName;
  std::string cover;
  std::string ext;
  std::optional<double> rating;
  std::optional<std::string> category;
  ItemKeys keys;
  /// A version also lies in a category for adults. That refuses it to who is restricted; for all
  /// others its own category decides.
  bool isAmongAdults = false;
  std::string saga;
  bool french = false;
  bool english = false;
  int archiveDays = 0;
  std::string raw;
  std::string versions; ///< A JSON list of cache forms; empty for a card of one version.
};

/// A version's row of `item_ver`, and one more for each further category that it is in: the key of
/// such a row also has the category, and so is no version's id.
struct VersionRow {
  /// Of a row `v`: it has the category that the provider gives the version first.
  static constexpr const char* isFirst = "INSTR(v.vid, CHAR(9))=0";
  static constexpr const char* insertSql =
      "INSERT OR REPLACE INTO item_ver(kind,vid,gid,cat) VALUES(?,?,?,?)";

  /// A version, and the item of its card.
  using Origin = std::pair<const MediaItem*, const MediaItem*>;
  /// All versions in the order of the table's key, in which they are written fastest.
  static std::vector<Origin> originsIn(const Cards& cards);

  VersionRow() = default;
  /// Panels also name categories that they don't list for this account: nobody could tell who may
  /// see those. The ones for adults are listed for nobody, see `CardRow::isAmongAdults`.
  VersionRow(Origin origin, const CategoryIds& listed);

  void insert(Statement& statement, const std::string& kind) const;

  std::string id;
  std::string cardId;
  std::optional<std::string> category;
  std::vector<std::string> otherCategories;
};
