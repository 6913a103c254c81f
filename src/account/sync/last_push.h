#pragma once

#include "base/json.h"

#include <QMap>

class Store;

/// What this device's last pushes brought, until a pulled copy shows that the others have taken it
/// in for good.
///
/// Two devices may push at the same moment, and the later copy then lacks what the earlier one had.
/// Each copy therefore says when every device pushed last, as far as it knows of that.
class LastPush {
public:
  explicit LastPush(Store& store) : _store(store) {}

  /// Gives the document its times, this device's included.
  void stamp(Json& document);
  /// The stamped document has arrived. `settings` were dirty before, with these generations.
  void hasArrived(const QMap<QString, int>& settings);
  /// False when the pulled copy doesn't know of the push: its settings are dirty again, and the
  /// whole must be pushed anew.
  bool isKnownTo(const Json& document);

  /// For another account.
  static void forget(Store& store);

private:
  Store& _store;
  Json _times = Json::object(); ///< in ms since 1970, by device
};
