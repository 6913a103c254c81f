#pragma once

#include "base/json.h"

#include <QMap>

/// When things were deleted and when they were added again, by their `Tomb` keys. A value: any
/// thread may work on its own copy.
struct Deletions {
  using Times = QMap<QString, qint64>;

  Times deleted;
  Times revived;

  bool isDeleted(const QString& key) const;
  /// Whether an entry of that time was deleted since.
  bool isTombstoned(const QString& key, qint64 updatedAt) const;
  /// The same for what may have been deleted under several keys.
  bool isDeleted(const QStringList& keys) const;
  bool isTombstoned(const QStringList& keys, qint64 updatedAt) const;

  /// Takes the times of two objects, where they are the later ones.
  void merge(const Json& moreDeleted, const Json& moreRevived);
  /// Without those that a revival has overridden.
  Json deletedAsJson() const;
  Json revivedAsJson() const;

  bool operator==(const Deletions&) const = default;
};
