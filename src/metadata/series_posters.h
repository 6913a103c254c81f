#pragma once

#include "base/waiting.h"
#include "store/records.h"

#include <QHash>
#include <QSet>

/// The covers of the series that history entries belong to: an episode's entry has a still, or
/// nothing. They come from the stored catalogs, and what was missing is looked for again after an
/// import. `sourceId` stands in for entries that name no source. Interface thread only.
class SeriesPosters : public QObject {
  Q_OBJECT

public:
  static SeriesPosters& get();

  /// Looks up what isn't known yet. Cheap enough for every change of the history.
  QCoro::Task<> resolve(QList<WatchEntry> entries, QString sourceId = {});
  /// The series' cover once it is known, else the entry's own.
  QString coverFor(const WatchEntry& entry, const QString& sourceId = {}) const;

signals:
  /// `coverFor` has more to tell.
  void coversArrived();

private:
  using Key = std::pair<QString, QString>; ///< source and series

  SeriesPosters();
  static std::optional<Key> keyOf(const WatchEntry& entry, const QString& sourceId);
  QCoro::Task<bool> lookUp(QString sourceId, QStringList seriesIds);
  void forgetMisses();

  QHash<Key, QString> _known; ///< empty where the catalog has no cover
  QSet<Key> _pending;
  QHash<QString, Millis> _pausedUntil; ///< sources that had nothing at all
};
