/*
 * Creates the shared report object on first use; it is never destroyed.
 */
#include "store/storage/storage_reports.h"

StorageReports& StorageReports::get() {
  static auto& reports = *new StorageReports;
  return reports;
}
