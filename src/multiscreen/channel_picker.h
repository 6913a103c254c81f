#pragma once

#include "catalog/catalog.h"
#include "store/channel_names.h"
#include "ui/lists/rows_model.h"

/// A category or a channel in the picker.
struct PickerRow {
  Q_GADGET
  Q_PROPERTY(QString key MEMBER key)
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(QString providerName MEMBER providerName)
  Q_PROPERTY(QString cover MEMBER cover)

public:
  QString key;
  QString name;
  QString providerName;
  QString cover;

  bool operator==(const PickerRow&) const = default;
};

/// The current source's channels by category, in the provider's order. Its page closes with the
/// chosen `MediaItem`.
class ChannelPicker : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(RowsModelBase* categories READ categories CONSTANT)
  Q_PROPERTY(RowsModelBase* channels READ channels CONSTANT)
  Q_PROPERTY(QString selected MEMBER _selected NOTIFY changed)
  Q_PROPERTY(QString query MEMBER _query WRITE setQuery NOTIFY changed)
  Q_PROPERTY(bool loading MEMBER _loading NOTIFY changed)
  /// Stands in the place of the channels when there are none.
  Q_PROPERTY(QString emptyText READ emptyText NOTIFY changed)

public:
  explicit ChannelPicker(QObject* parent = nullptr);

  Q_INVOKABLE void select(const QString& key) { detach(loadChannels(key)); }
  Q_INVOKABLE void choose(const QString& channelId);
  void setQuery(const QString& query);

  RowsModelBase* categories() { return &_categories; }
  RowsModelBase* channels() { return &_channels; }
  QString emptyText() const;

signals:
  void changed();
  /// The channels of the selected entry are listed.
  void arrived();

private:
  QCoro::Task<> load();
  QCoro::Task<> loadChannels(QString key);
  void showCategories(const QList<Category>& categories);
  void showChannels();

  const Catalog _catalog;
  RowsModel<PickerRow, &PickerRow::key> _categories{this};
  RowsModel<PickerRow, &PickerRow::key> _channels{this};
  Result<QList<MediaItem>> _items;
  ChannelNames _names; ///< of the items
  QString _selected;
  QString _query;
  bool _loading = true;
  Turn _selection;
  Turn _life;
};
