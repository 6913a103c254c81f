#pragma once

#include "base/result.h"
#include "store/preferences.h"

/// The preferences file with its companions ".tmp", ".bak" and ".corrupt-…".
/// A value whose calls block: they are made in the background.
class PreferencesFile {
public:
  struct Content {
    Preferences::Values values;
    Json foreign = Json::object(); ///< members that are not ours, kept as they are
  };
  struct Found {
    Content content;
    bool isRecovered = false; ///< from a companion: the file itself is still to be written
    bool isOutdated = false;  ///< the file was damaged or gone, and its backup stands in
    bool isLost = false;      ///< the file was damaged, and there is no backup
    bool isLocked = false;    ///< the file can't be read just now; `content` is the backup's
  };

  explicit PreferencesFile(QString path) : _path(std::move(path)) {}

  /// The newest whole content. A damaged file is moved aside.
  Found find() const;
  /// Puts the next content on the disk, beside the file.
  Result<> prepare(const Content& content) const;
  /// Copies the file as it is now over the backup, unless it is damaged.
  bool backUp() const;
  /// Makes the prepared content the file.
  Result<> commit() const;

private:
  QString _path;
};
