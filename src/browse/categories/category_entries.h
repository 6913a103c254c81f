#pragma once

#include "arranger/arranged_categories.h"
#include "arranger/category_opener.h"
#include "base/turn.h"
#include "base/waiting.h"
#include "browse/loading/catalog_content.h"
#include "ui/lists/rows_model.h"

/// "All", a category, or the way to the organiser.
struct CatalogCategory {
  Q_GADGET
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(int titles MEMBER titles)
  Q_PROPERTY(bool isCategory MEMBER isCategory)
  Q_PROPERTY(bool isOrganizer MEMBER isOrganizer)
  Q_PROPERTY(bool isCurrent MEMBER isCurrent)

public:
  QString key;
  QString id;
  QString name;
  int titles = -1; ///< while their number is unknown
  bool isCategory = false;
  bool isOrganizer = false;
  bool isCurrent = false;

  bool operator==(const CatalogCategory&) const = default;
};

/// The categories of films or series as the household has arranged them: the entries of the
/// section's panel, and of the menu under the capsule.
class CategoryEntries : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of a controller")
  Q_PROPERTY(RowsModelBase* entries READ entries CONSTANT)
  Q_PROPERTY(int shownCount READ shownCount NOTIFY changed)

public:
  using QObject::QObject;

  /// `categories` are those that the profile may see.
  void show(MediaKind kind, CountedCategories categories);
  /// Takes in the arrangement as it is now.
  void rearrange();

  Q_INVOKABLE void choose(int row);
  Q_INVOKABLE void showMenu(int row);
  void organize();

  bool hasAny() const { return !_categories.list.isEmpty(); }
  /// With the user's names, in the user's order.
  const QList<Category>& shown() const { return _shown; }
  int shownCount() const { return int(_shown.size()); }
  int hiddenCount() const { return int(_hiddenIds.size()); }
  /// Of a hidden category too; empty for an unknown one.
  QString nameOf(const QString& id) const;
  /// The cards of one category, or of all that aren't hidden.
  int countOf(const CategoryOpener::Choice& id) const;
  /// That of "All" for a category that isn't shown.
  int rowOf(const CategoryOpener::Choice& id) const;
  RowsModelBase* entries() { return &_entries; }

signals:
  void changed();
  void chosen(const CategoryOpener::Choice& id);
  /// A menu or the organiser has closed, and the focus belongs on that entry.
  void focusWanted(int row);

private:
  ArrangedCategories arranged() const { return {_kind, _categories.list}; }
  QCoro::Task<> askAbout(Category category);
  QCoro::Task<> showOrganizer();

  MediaKind _kind = MediaKind::vod;
  CountedCategories _categories;
  QList<Category> _shown;
  QSet<QString> _hiddenIds;
  RowsModel<CatalogCategory, &CatalogCategory::key> _entries{this};
  Turn _life;
};
