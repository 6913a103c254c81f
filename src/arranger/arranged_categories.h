#pragma once

#include "store/category_prefs.h"

/// The provider's categories of one kind, as the household has arranged them for the current
/// source. Every call reads the arrangement afresh and every change is saved at once. Categories
/// are recognised by their id, so they may be given under the user's names.
class ArrangedCategories {
public:
  ArrangedCategories() = default;
  ArrangedCategories(MediaKind kind, QList<Category> ofProvider);

  /// With the user's names, in the user's order.
  QList<Category> visible() const;
  /// The same with the hidden ones in their places.
  QList<Category> all() const;
  QSet<QString> hiddenIds() const;
  /// Under the provider's name; one that the provider doesn't list comes back as it is.
  Category originalCategory(const Category& category) const;
  bool isRenamed(const Category& category) const;

  void setHidden(const Category& category, bool hidden) const;
  /// An empty name brings the provider's back.
  void rename(const Category& category, const QString& name) const;
  /// One place up (-1) or down (+1) in `among`, which is `visible()` or `all()`.
  void move(const Category& category, int step, QList<Category> among) const;

private:
  CategoryPrefs prefs() const;

  MediaKind _kind = MediaKind::live;
  QList<Category> _ofProvider;
};

/// What the category is called on a screen.
QString shownName(const Category& category);
/// -1 when none has that id.
int placeOfCategory(const QList<Category>& categories, const QString& id);
