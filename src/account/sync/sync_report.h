#pragma once

#include "account/sync/cloud_merge.h"

/// Tells the diagnostics how the sync fares: counts only, and each thing once per run.
class SyncReport {
public:
  explicit SyncReport(Store& store) : _store(store) {}

  void pulled(const Json& document, const CloudMerge::Outcome& outcome);
  void pushFailed();
  /// Every time.
  static void mergeFailed(const std::exception& error);

private:
  Store& _store;
  bool _hasToldOfPull = false;
  bool _hasToldOfPush = false;
};
