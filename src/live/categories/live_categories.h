#pragma once

#include "arranger/arranged_categories.h"
#include "base/result.h"
#include "base/turn.h"
#include "live/categories/category_key.h"
#include "store/audience.h"
#include "store/source.h"
#include "ui/lists/rows_model.h"
#include "ui/pages/section_gate.h"

#include <QCoroTask>
#include <QQmlEngine>

/// One entry of the category column.
struct CategoryEntry {
  Q_GADGET
  Q_PROPERTY(QString key MEMBER key)
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(bool isGroup READ isGroup)
  Q_PROPERTY(bool isOfProvider READ isOfProvider)
public:
  QString key;
  QString name;

  bool isGroup() const { return CategoryKey::isGroup(key); }
  bool isOfProvider() const { return CategoryKey::isOfProvider(key); }
  bool operator==(const CategoryEntry&) const = default;
};

/// The live categories of a source, and the column that lists them among recent channels,
/// favourites and groups. It follows the store by itself.
class LiveCategories : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of LiveTv")
  Q_PROPERTY(RowsModelBase* entries READ entries CONSTANT)

public:
  LiveCategories(const Source& source, SectionGate& gate);

  /// Shows the categories of last time at once, and the provider's when they come.
  QCoro::Task<> load();
  /// Neither the provider nor the cache has given any.
  bool isEmpty() const { return _ofProvider.isEmpty(); }

  /// Those that the current profile may see.
  const ArrangedCategories& arranged() const { return _arranged; }
  /// The viewer's rules, knowing these categories.
  const Audience& audience() const { return _audience; }
  /// The key to begin with: the remembered one if it still leads somewhere.
  QString initialCategory(const QString& remembered) const;

  RowsModelBase* entries() { return &_entries; }
  /// Of the entry with that key, else of the favourites.
  Q_INVOKABLE int rowOf(const QString& key) const;

signals:
  void arrived();
  void failed(const Failure& failure);
  /// Other channels are allowed than before.
  void audienceChanged();

private:
  void take(QList<Category> categories);
  void refresh();
  void showEntries();

  const Source& _source;
  QList<Category> _ofProvider;
  ArrangedCategories _arranged;
  Audience _audience;
  RowsModel<CategoryEntry, &CategoryEntry::key> _entries{this};
  Turn _loading;
};
