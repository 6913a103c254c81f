#pragma once

#include "store/storage/preferences_file.h"

#include <QSet>

/// Preferences in one JSON file. A burst of changes costs one write, made in the background; a
/// write that fails is tried again for as long as the process lives.
///
/// A file that stays locked at the start is never overwritten unread: the backup stands in for it,
/// and once it can be read, what was changed meanwhile is laid over it.
class DurablePrefsStore : public Preferences {
public:
  explicit DurablePrefsStore(const QString& path) : _file(path) {}

  QCoro::Task<> load() override;
  QCoro::Task<bool> flush() override;

private:
  void changed(const QString& key) override;
  void writeSoon();
  void startWriting();
  QCoro::Task<> readOnce();
  QCoro::Task<> writeWhileDirty();
  QCoro::Task<Result<>> writeOnce();

  PreferencesFile _file;
  Json _foreign = Json::object();
  bool _isRead = false;
  QSet<QString> _changedBeforeRead;
  bool _isDirty = false;
  bool _isFailing = false;
  bool _hasUntoldChanges = false; ///< a failure is told once for them, not at every new attempt
  Pending<bool> _nextWrite;
  std::optional<Pending<bool>> _runningWrite;
  std::optional<Millis> _lastBackup;
  Timer _timer;
  Turn _life;
};
