#include "downloads/views/download_mark.h"

#include "downloads/downloads.h"
#include "store/store.h"

DownloadMark::DownloadMark(QObject* parent) : QObject(parent) {
  connect(&Downloads::get(), &Downloads::changed, this, &DownloadMark::changed);
  connect(&Downloads::get(), &Downloads::tick, this, &DownloadMark::changed);
  connect(&Store::get(), &Store::sourcesChanged, this, &DownloadMark::changed);
}

const Download* DownloadMark::record() const {
  return Downloads::get().forId(_itemId, Store::get().sources().currentId());
}

DownloadMark::Stage DownloadMark::stage() const {
  const Download* download = record();
  if (!download) return Absent;
  return download->status == DlStatus::done     ? Done
         : download->status == DlStatus::failed ? Failed
                                                : Begun;
}

double DownloadMark::progress() const { return record() ? record()->progress() : 0; }
