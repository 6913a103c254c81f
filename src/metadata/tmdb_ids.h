#pragma once

#include "base/bounded_map.h"

/// The ids that the movie database has given to titles, kept in a file from run to run. With one,
/// the backend needn't search again.
class TmdbIds {
public:
  /// Reads the file, once. Await it before anything else.
  QCoro::Task<> load();

  /// 0 when it isn't known.
  int of(const QString& key) const;
  void learn(const QString& key, int id);
  void forget(const QString& key);

private:
  void saveSoon();

  BoundedMap<QString, int> _ids{5000};
  std::optional<Pending<>> _loaded;
  Timer _saveTimer;
};
