#pragma once

#include "base/json.h"
#include "media/media_item.h"

#include <QMap>
#include <QSet>

/// The user's arrangement of one source's categories of one kind. A value: each change gives a new
/// one, to be handed to `Arrangements`. `byName` is the source's `categoriesByName()`.
struct CategoryPrefs {
  using Categories = QList<Category>;

  QStringList hidden;           ///< keys, in the order they were hidden
  QMap<QString, QString> names; ///< the user's, by key
  QStringList order;            ///< keys; all others follow in the provider's order

  static CategoryPrefs fromJson(const Json& value);
  Json toJson() const;
  bool isEmpty() const { return *this == CategoryPrefs(); }
  static QString keyOf(const Category& category, bool byName);
  /// The same by the names that are listed now, see `CategoriesMeant`.
  [[nodiscard]] CategoryPrefs asWrittenIn(const Categories& ofProvider, bool byName) const;

  /// The visible ones, with the user's names, in the user's order.
  Categories apply(const Categories& categories, bool byName) const;
  /// The same with the hidden ones in their places.
  Categories arrange(const Categories& categories, bool byName) const;
  QSet<QString> hiddenIds(const Categories& categories, bool byName) const;
  bool isHidden(const Category& category, bool byName) const;
  QString nameOf(const Category& category, bool byName) const;

  // These take categories with the provider's names.
  [[nodiscard]] CategoryPrefs hide(const Category& category, bool byName) const;
  [[nodiscard]] CategoryPrefs unhide(const Category& category, bool byName) const;
  /// An empty name, or the provider's, takes the user's name away.
  [[nodiscard]] CategoryPrefs rename(const Category& category, const QString& name,
                                     bool byName) const;
  /// One place up (-1) or down (+1) among `shown`; those of `all` that aren't shown keep theirs.
  [[nodiscard]] CategoryPrefs move(const Categories& shown, const Category& category, int step,
                                   bool byName, const Categories& all) const;

  /// Without the tail that follows the provider's order anyway.
  static QStringList compactOrder(const QStringList& order, const QStringList& providerKeys);

  bool operator==(const CategoryPrefs&) const = default;
};
