#pragma once

#include "browse/categories/category_entries.h"

#include <QQmlParserStatus>

/// The menu that the capsule's "Films" and "Series" open: the current source's categories of that
/// kind. With none to list, it leads straight to the section.
class MegaMenu : public QObject, public QQmlParserStatus {
  Q_OBJECT
  QML_ELEMENT
  Q_INTERFACES(QQmlParserStatus)
  Q_PROPERTY(bool ofSeries MEMBER _ofSeries NOTIFY changed)
  Q_PROPERTY(bool loading MEMBER _loading NOTIFY changed)
  Q_PROPERTY(CategoryEntries* categories READ categories CONSTANT)

public:
  explicit MegaMenu(QObject* parent = nullptr);

  void classBegin() override {}
  void componentComplete() override { detach(load()); }

  CategoryEntries* categories() { return &_categories; }

signals:
  void changed();

private:
  MediaKind kind() const { return _ofSeries ? MediaKind::series : MediaKind::vod; }
  QCoro::Task<> load();
  void show(const CountedCategories& categories);

  bool _ofSeries = false;
  bool _loading = true;
  CategoryEntries _categories{this};
  Turn _life;
};
