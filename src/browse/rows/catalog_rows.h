#pragma once

#include "browse/categories/category_entries.h"
#include "browse/loading/catalog_loader.h"
#include "browse/rows/catalog_row.h"
#include "browse/rows/extra_rows.h"
#include "browse/rows/row_organizer.h"
#include "resume/continue_row.h"
#include "resume/resumable.h"

/// The rows of a section: the named ones as the profile has arranged them, then one for each
/// category.
class CatalogRows : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of a controller")
  Q_PROPERTY(RowsModelBase* rows READ rows CONSTANT)
  Q_PROPERTY(ContinueRow* continuing READ continuing CONSTANT)
  /// There are named rows, hidden or not.
  Q_PROPERTY(bool organizable READ isOrganizable NOTIFY changed)
  /// The source has categories, but none of them is open to this child.
  Q_PROPERTY(bool closedToChild READ isClosedToChild NOTIFY changed)
  Q_PROPERTY(double posterScale READ posterScale NOTIFY changed)

public:
  CatalogRows(const TitleShelf& shelf, const CatalogLoader& loader,
              const CategoryEntries& categories, QObject* parent);

  /// Takes in what the loader, the categories and the store have now.
  void refresh();

  Q_INVOKABLE void seeAll(int row);
  Q_INVOKABLE void organize();

  /// For the preview, until the focus has been somewhere.
  std::optional<TitleCard> firstTitle() const;
  bool isOrganizable() const { return !_named.empty(); }
  bool isClosedToChild() const;
  double posterScale() const;
  RowsModelBase* rows() { return &_rows; }
  ContinueRow* continuing() { return &_continuing; }

signals:
  void changed();
  void categoryWanted(const QString& id);

private:
  std::vector<CatalogRow> makeNamedRows() const;
  QCoro::Task<> seeAllSorted(CatalogRow row);

  const TitleShelf& _shelf;
  const CatalogLoader& _loader;
  const CategoryEntries& _categories;
  ExtraRows _extras{_shelf};
  ContinueRow _continuing{this};
  std::vector<OrganizedRow> _named;
  RowsModel<CatalogRow, &CatalogRow::id> _rows{this};
  Turn _seeing;
};
