#pragma once

#include <QString>

/// What names an entry of the category column: a provider's category id, or one of these.
namespace CategoryKey {

inline const QString favorites = QStringLiteral("__fav__");
inline const QString recent = QStringLiteral("__recent__");
inline const QString all = QStringLiteral("__all__");
/// Opens the organiser, and is never selected.
inline const QString organize = QStringLiteral("__organize__");
inline const QString groupPrefix = QStringLiteral("__grp_");

inline QString ofGroup(const QString& id) { return groupPrefix + id; }
inline bool isGroup(const QString& key) { return key.startsWith(groupPrefix); }
/// Its channels come from the store, not from the provider.
inline bool isPersonal(const QString& key) {
  return key == favorites || key == recent || isGroup(key);
}
inline bool isOfProvider(const QString& key) {
  return !isPersonal(key) && key != all && key != organize;
}

} // namespace CategoryKey
