#pragma once

#include "base/waiting.h"
#include "media/media_item.h"
#include "store/audience.h"

#include <QDateTime>
#include <QMap>

struct HomeSagaEntry {
  QString title;
  int count = 0; ///< May be more than `items` holds.
  QList<MediaItem> items;
  bool operator==(const HomeSagaEntry&) const = default;
};

/// What the home of films or series showed last, to draw it before the database has answered.
struct HomeSnapshot {
  QList<Category> cats{};
  QList<MediaItem> top{};
  QList<MediaItem> latest{};
  QList<MediaItem> cinema{};
  QList<HomeSagaEntry> sagas{};
  QMap<QString, int> counts{};            ///< By category id.
  QMap<QString, QList<MediaItem>> rows{}; ///< Further rows, by their keys.
  bool operator==(const HomeSnapshot&) const = default;
};

/// The files beside the catalog databases: home snapshots, and the catalogs of an older storage.
class CatalogCache {
public:
  /// A failure leaves the snapshot before.
  static QCoro::Task<> writeHome(QString sourceId, MediaKind kind, HomeSnapshot snapshot);
  /// What the audience sees of it. None when there is no snapshot, or a damaged one.
  static QCoro::Task<std::optional<HomeSnapshot>> readHome(QString sourceId, MediaKind kind,
                                                           Audience audience);

  static QString legacyPath(const QString& sourceId, MediaKind kind);
  /// The source has a catalog in the older storage.
  static bool hasAny(const QString& sourceId);
  /// When that was written last.
  static std::optional<QDateTime> lastRefresh(const QString& sourceId);

  static void remove(const QString& sourceId);
  /// Deletes these files of all sources, never a database, and tells how many.
  static int clearAll();
};
