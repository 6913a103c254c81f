#pragma once

#include "base/waiting.h"
#include "catalog/catalog_values.h"
#include "store/source.h"

#include <QObject>

#include <map>

/// Brings a provider's films or series into its stored catalog, once at a time for each source and
/// kind. For the interface thread, which only waits.
class CatalogImport : public QObject {
  Q_OBJECT

public:
  struct Both {
    Pending<ImportOutcome> films;
    Pending<ImportOutcome> series;
  };

  static CatalogImport& get();

  /// Joins the import that runs, or starts one. Screens ask through `CatalogRefresh`.
  /// A `refresh` leaves the stored catalog alone when the list is empty or unchanged.
  QCoro::Task<ImportOutcome> run(const Source& source, MediaKind kind, bool refresh = false);
  /// Imports a new source's films, then its series; both count as running from now on.
  Both background(const Source& source);

  bool busy(const QString& sourceId) const;
  /// The import that runs, to `co_await`.
  std::optional<Pending<ImportOutcome>> running(const QString& sourceId, MediaKind kind) const;
  /// An import succeeded less than ten minutes ago.
  bool freshlyImported(const QString& sourceId, MediaKind kind) const;

  /// How many catalogs were written in this run.
  int written() const { return _written; }
  /// For whoever wrote a catalog some other way.
  void noteWritten();

  /// Deletes the database, snapshots and downloads of a source that was removed. An import of it
  /// that still runs writes nothing.
  QCoro::Task<> discard(QString sourceId);
  /// For start-up: deletes the downloads of a run that was killed. A list may hold the login.
  static void removeLeftoverDownloads();

signals:
  void writtenChanged();
  /// A catalog has other cards: at the end of an import, and after each step of a portal's sync.
  void stored(const QString& sourceId, MediaKind kind, bool isFinal);
  /// A portal's empty catalog fills bit by bit, from the backend or from the portal itself.
  void firstSyncBegan(const QString& sourceId, MediaKind kind, bool byBackend);

private:
  using Key = std::pair<QString, MediaKind>;

  template <class Start> Pending<ImportOutcome> joinOrStart(const Key& key, Start start);

  std::map<Key, Pending<ImportOutcome>> _running;
  std::map<Key, qint64> _doneAtMs;
  int _written = 0;
};
