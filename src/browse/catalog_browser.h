#pragma once

#include "browse/preview/title_preview.h"
#include "browse/rows/catalog_rows.h"
#include "browse/wall/ai_search.h"
#include "browse/wall/results_grid.h"

#include <QQmlParserStatus>

/// The spine of the films or the series section, for the source that is current when it is made.
/// It knows which view is shown and where the focus belongs, and connects the parts.
class CatalogBrowser : public QObject, public QQmlParserStatus {
  Q_OBJECT
  QML_ELEMENT
  Q_INTERFACES(QQmlParserStatus)
  Q_PROPERTY(bool ofSeries READ isOfSeries WRITE setOfSeries NOTIFY changed)
  Q_PROPERTY(View view READ view NOTIFY changed)
  /// Nothing has come from the stored catalog yet: an empty wall says nothing.
  Q_PROPERTY(bool waiting READ isWaiting NOTIFY changed)
  Q_PROPERTY(bool importing READ isImporting NOTIFY changed)
  Q_PROPERTY(QString error READ error NOTIFY changed)
  Q_PROPERTY(bool hasCategories READ hasCategories NOTIFY changed)
  Q_PROPERTY(QString wallTitle READ wallTitle NOTIFY changed)

  Q_PROPERTY(CategoryEntries* categories READ categories CONSTANT)
  Q_PROPERTY(CatalogRows* rows READ rows CONSTANT)
  Q_PROPERTY(Drill* drill READ drill CONSTANT)
  Q_PROPERTY(ResultsGrid* wall READ wall CONSTANT)
  Q_PROPERTY(AiSearch* ai READ ai CONSTANT)
  Q_PROPERTY(TitlePreview* preview READ preview CONSTANT)

public:
  enum View { NoSource, Loading, Failed, Rows, Wall };
  Q_ENUM(View)

  explicit CatalogBrowser(QObject* parent = nullptr);
  ~CatalogBrowser() override;

  void classBegin() override {}
  void componentComplete() override;

  /// Unsorted and unfiltered.
  void openCategory(const CategoryOpener::Choice& id);
  /// Leaves the wall, else closes the search bar; false when there is neither.
  Q_INVOKABLE bool goBack();
  Q_INVOKABLE void retry() { _loader.bind(); }
  Q_INVOKABLE void showSortFilter();
  /// Opens any title of the open category, or of all.
  Q_INVOKABLE void surprise() { detach(openAnyTitle()); }
  /// No page lies above the section.
  Q_INVOKABLE bool isOnTop();

  bool isOfSeries() const { return _shelf.kind == MediaKind::series; }
  void setOfSeries(bool ofSeries) { _shelf.kind = ofSeries ? MediaKind::series : MediaKind::vod; }
  View view() const;
  bool isWaiting() const { return !_loader.isHydrated(); }
  bool isImporting() const { return _loader.isImporting(); }
  QString error() const { return _loader.error(); }
  bool hasCategories() const { return _categories.hasAny(); }
  QString wallTitle() const;

  CategoryEntries* categories() { return &_categories; }
  CatalogRows* rows() { return &_rows; }
  Drill* drill() { return &_drill; }
  ResultsGrid* wall() { return &_wall; }
  AiSearch* ai() { return &_ai; }
  TitlePreview* preview() { return &_preview; }

signals:
  void changed();
  void wallOpened();
  /// `categoryRow` is the entry of the category that was open.
  void wallLeft(int categoryRow);
  /// The first cards have come, from the snapshot or the database.
  void firstShown();

private:
  void connectLoading();
  void connectDrill();
  void connectPreview();
  void rearrange();
  Cards knownStartOf(const DrillChoices& choices) const;
  QCoro::Task<> openAnyTitle();

  TitleShelf _shelf;
  SectionGate _gate{*this};
  CatalogLoader _loader{_shelf, _gate};
  CategoryEntries _categories{this};
  CatalogRows _rows{_shelf, _loader, _categories, this};
  Drill _drill{this};
  ResultsGrid _wall{_shelf, this};
  AiSearch _ai{_shelf, _drill, this};
  TitlePreview _preview{this};
  bool _hasShown = false;
  Turn _surprising;
  Turn _life;
};
