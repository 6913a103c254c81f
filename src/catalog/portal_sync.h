#pragma once

#include "catalog/catalog.h"
#include "catalog/catalog_values.h"

#include <QMap>

/// Fills the stored catalog of a portal, which has no list to download. The backend may have built
/// one; else the portal is read category by category, and only where its totals have changed. Once
/// or twice a year all titles have new ids, and it is read anew.
/// `CatalogImport` runs it. It gives up once its source is no longer the current one.
class PortalSync {
public:
  enum class Way { Backend, Portal };
  struct Listener {
    /// Some titles of that kind were stored, and more may follow. Some portals have series among
    /// their films.
    std::function<void(MediaKind)> stored;
    /// An empty catalog will take a while to fill.
    std::function<void(Way)> beganFromNothing;
  };

  static constexpr Millis currentFor = 6h;
  static constexpr Millis pollPeriod = 30s;

  /// A `refresh` builds on the stored cards, and does nothing while those are current.
  static QCoro::Task<ImportOutcome> run(Source portal, MediaKind kind, bool refresh,
                                        Listener listener);

  /// Whether the last sync got all that there was.
  static QCoro::Task<bool> isComplete(QString sourceId, MediaKind kind);

  /// The next refresh asks the portal, however late the last one was.
  static QCoro::Task<> makeDue(QString sourceId);

private:
  using Totals = QHash<QString, int>;

  /// What a sync has to fetch.
  struct Plan {
    QList<std::pair<QString, int>> grown; ///< with the number of their newest pages
    QStringList whole;                    ///< the smallest first
  };

  PortalSync(const Source& portal, MediaKind kind, bool refresh, Listener listener);

  QCoro::Task<Result<>> sync();
  /// False when the backend has no catalog to offer.
  QCoro::Task<Result<bool>> takeFromBackend();
  QCoro::Task<Result<>> takeAnswer(Json answer, bool isWhole);
  QCoro::Task<Result<>> takeFromPortal();
  QCoro::Task<Totals> askTotals();
  /// Compares the newest titles with what is stored.
  QCoro::Task<Result<bool>> areIdsNew();
  Plan makePlan();
  /// Those of the categories that have come whole.
  Json fetchedTotals() const;
  QCoro::Task<Result<>> readStored();
  QCoro::Task<Result<QList<MediaItem>>> storedSeasonFilms() const;
  QCoro::Task<Result<>> fetch(Plan plan);
  /// False when nothing came.
  bool take(const QString& categoryId, const Result<PortalTitles>& fetched, bool isAll);
  QCoro::Task<Result<>> storeTitles();
  QCoro::Task<Result<>> store(Cards cards);
  /// Whether the portal has series besides those among its films.
  QCoro::Task<bool> listsSeries();
  QCoro::Task<Result<>> write(MediaKind kind, QList<Category> categories, Cards cards);
  QCoro::Task<> noteTotals(Json totals, bool isComplete = true);
  /// Empty before the first sync.
  static QCoro::Task<Json> notedTotals(QString sourceId, MediaKind kind);
  bool isWanted() const;

  Catalog _portal;
  MediaKind _kind;
  bool _refresh;
  Listener _listener;
  QList<Category> _categories;
  QStringList _syncable;
  Json _lastTotals = Json::object();
  QHash<QString, QList<MediaItem>> _titles; ///< by category: what is stored or was fetched since
  Totals _totals;
  QList<MediaItem> _newest; ///< the first page of each category
  /// Most stored ids are other titles' by now. The new list takes their place as a whole: beside a
  /// part of it, what is kept could not be told from its namesakes.
  bool _hasNewIds = false;
  /// Some of their titles didn't come, or not yet, for the reason that is here.
  QHash<QString, Failure> _incomplete;
  std::optional<bool> _listsSeries; ///< once it was asked
  qint64 _written = 0;
};
