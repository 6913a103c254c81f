#pragma once

#include "base/json.h"

/// The version that the backend offers.
struct UpdateInfo {
  QString version;
  int build = 0;
  QString url;
  bool mandatory = true;
  QString sha256; ///< of the package, in lower case; empty when the reply names none

  /// None without an address or a build number.
  static std::optional<UpdateInfo> fromJson(const Json& reply);
};
