#pragma once

#include "base/waiting.h"
#include "catalog/catalog_values.h"

/// Tells by a title's tags whether it is in a language that the user of the interface reads.
class LangGuard {
public:
  /// A title without a leading language tag passes.
  static bool ok(const QString& title);
};

/// Finds the titles of an outside list, such as the movie database's, among a source's cards.
class CatalogIndex {
public:
  struct Wanted {
    QStringList titles; ///< Of one work. Each is tried when those before it are not found.
    QString year{};
  };
  struct Available {
    VariantGroup group;
    qsizetype ref = 0; ///< The place in the list of the entry that it answers.
  };

  /// In the order of the list, each card once, without those that `LangGuard` refuses. A film and a
  /// series may have one name.
  static QCoro::Task<QList<Available>> available(QString sourceId, Audience audience,
                                                 QList<Wanted> list,
                                                 std::optional<MediaKind> kind = {});
  /// Fills an empty catalog from the files of an older storage, if there are any.
  static QCoro::Task<> ensureLoaded(QString sourceId);
};
