#pragma once

#include <QStringList>

/// In which order the current profile has the home's rows on this device, and which it has hidden.
struct HomeLayout {
  QStringList order; ///< every row that there is, once
  QStringList hidden;

  static HomeLayout standard();
  static HomeLayout stored();
  void store() const;

  /// The known ids of `wished`; each of the others follows the one before it in `homeRowKinds`.
  static QStringList completed(const QStringList& wished);
  static QString labelOf(const QString& id);

  bool operator==(const HomeLayout&) const = default;
};
