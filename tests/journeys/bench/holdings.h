/*
 * Takes a snapshot of the threads, sockets and memory of the running process, so that two moments
 * can be compared.
 */
#pragma once

#include "support/measuring.h"

#include <QByteArrayList>
#include <QDir>

/// What the process holds. Linux only: it reads /proc.
struct Holdings {
  QByteArrayList threads; ///< their names
  qsizetype sockets = 0;
  double megabytes = 0; ///< resident
  double heapMegabytes = 0;

  static Holdings now() {
    double heap = 0;
#ifdef __GLIBC__
    // Hands freed heap back to the system before the resident pages are read below, or they would
    // count too.
    malloc_trim(0);
    heap = double(mallinfo2().uordblks + mallinfo2().hblkhd);
#endif
    // Socket links point to no real path, and QDir lists such broken links only with the System
    // filter.
    const auto open = QDir("/proc/self/fd").entryInfoList(QDir::System | QDir::Files);
    const auto residentPages = Files::read("/proc/self/statm").valueOr({}).split(' ').value(1);
    QByteArrayList threads;
    for (const auto& id : QDir("/proc/self/task").entryList(QDir::Dirs | QDir::NoDotAndDotDot))
      threads << Files::read("/proc/self/task/" + id + "/comm").valueOr({}).trimmed();
    return {threads,
            std::ranges::count_if(
                open, [](const QFileInfo& it) { return it.symLinkTarget().contains("socket:"); }),
            residentPages.toDouble() * 4096 / 1e6, heap / 1e6};
  }
};
