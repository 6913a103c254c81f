#pragma once

#include "base/result.h"
#include "base/waiting.h"
#include "update/update_info.h"
#include "update/windows_updater.h"

#include <QObject>

/// Asks the backend which version is current. Updates are Windows packages: where nobody has given
/// an updater none is ever offered, and the reply only serves those who listen to `replied`.
class UpdateService : public QObject {
  Q_OBJECT

public:
  static UpdateService& get();

  void setUpdater(WindowsUpdater updater) { _updater = std::move(updater); }
  const std::optional<WindowsUpdater>& updater() const { return _updater; }
  /// Whether asking could ever lead to an update.
  bool canUpdate() const;

  /// A build newer than this one, if there is one. `token` is the account's, and may be empty.
  QCoro::Task<Result<std::optional<UpdateInfo>>> check(QString token);
  /// The same for a person who asks: opens the update's screen, or says why not.
  QCoro::Task<> checkAndTell(QString token);

signals:
  /// The whole of a usable reply, which also carries the backend's switches.
  void replied(const Json& reply);

private:
  std::optional<WindowsUpdater> _updater;
  bool _isTelling = false;
};
