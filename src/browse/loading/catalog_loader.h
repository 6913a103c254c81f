#pragma once

#include "base/retry_pauses.h"
#include "base/turn.h"
#include "browse/loading/catalog_content.h"
#include "browse/loading/title_shelf.h"
#include "ui/pages/section_gate.h"

/// Fills a section: from the snapshot of the last visit, then from the stored catalog, which it
/// has refreshed when that is due. A failure is told only while the catalog has given nothing.
class CatalogLoader : public QObject {
  Q_OBJECT

public:
  enum class State { NoSource, Loading, Failed, Ready };

  /// The snapshot has the machine to itself for so long.
  static constexpr Millis snapshotLead{150};

  CatalogLoader(const TitleShelf& shelf, SectionGate& gate);

  /// Goes the whole way, also again after a failure.
  void bind();

  State state() const { return _state; }
  /// The content has come from the database.
  bool isHydrated() const { return _hydrated; }
  /// The provider's list is awaited, and there is no stored one.
  bool isImporting() const { return _importing; }
  const QString& error() const { return _error; }
  const CatalogContent& content() const { return _content; }

signals:
  void stateChanged();
  void contentChanged();
  /// The database was read. It isn't `isWhole` while a portal's sync still adds to it.
  void hydrated(bool isWhole);
  /// The stored catalog has changed.
  void outdated();
  /// Some time after a failure.
  void retryDue();

private:
  void follow(SectionGate& gate);
  QCoro::Task<> load();
  QCoro::Task<bool> showSnapshot();
  QCoro::Task<> hydrate();
  void show(CatalogContent content);
  void fail(const QString& sentence);
  void setImporting(bool importing);

  const TitleShelf& _shelf;
  State _state = State::Loading;
  QString _error;
  RetryPauses _retryPauses;
  Timer _retryTimer;
  CatalogContent _content;
  std::optional<Audience> _readFor;
  int _boundResync = 0;
  bool _hydrated = false;
  bool _importing = false;
  bool _isSyncing = false;
  bool _owesSnapshot = false;
  bool _isReading = false;
  bool _readsAgain = false;
  Turn _road;
  Turn _life;
};
