#pragma once

#include "base/files.h"
#include "base/http.h"
#include "downloads/downloads.h"
#include "peers/folders.h"
#include "playback/recovery/network_wait.h"
#include "sources/testing/peer_sources.h"
#include "store/store.h"
#include "support/testing.h"
#include "ui/texts/i18n.h"

#include <QDir>
#include <QRandomGenerator>

inline QByteArray noise(qsizetype size, quint32 seed = 1) {
  QByteArray bytes(size, Qt::Uninitialized);
  QRandomGenerator(seed).fillRange(reinterpret_cast<quint32*>(bytes.data()), size / 4);
  return bytes;
}

/// Whether a recording is made of what one connection after the other was sent, in whole packets.
/// What the last was sent may have come too late.
inline bool holdsWhole(const QByteArray& recording, QByteArrayList sent) {
  sent.removeAll(QByteArray()); // to those that were refused
  const QByteArray latest = sent.takeLast();
  QByteArray before;
  for (const QByteArray& part : sent) before += part.first(part.size() - part.size() % 188);
  return recording.startsWith(before) && latest.startsWith(recording.sliced(before.size()));
}

/// A clip that refuses the channel is kept when it comes for the first time.
inline QByteArray withoutClip(QByteArray recording) {
  for (const auto* const name : {"/refusal.ts", "/fields.ts"}) {
    const QByteArray clip = Files::read(QString(clipsFolder) + name).valueOr({});
    if (const auto at = recording.indexOf(clip); at >= 0) recording.remove(at, clip.size());
  }
  return recording;
}

inline QCoro::Task<bool> saying(bool answer) { co_return answer; }

/// A ready store and an empty queue beside the peers.
struct QueueTest : testing::Test {
  QueueTest() {
    I18n::setLang(AppLang::en);
    NetworkWait::anyAnswers = [this](const auto&) { return saying(isNetworkThere); };
    wait(store.init());
  }

  Source add(const Peers::Source& typed) {
    store.sources().add(sourceOf(typed));
    return *store.sources().current();
  }
  /// Of no source, so that its key is its id.
  void start(const QString& id, const QString& url) {
    queue.start({.item = {.id = id, .name = id}, .url = url});
  }
  const Download& record(const QString& id) const { return *queue.forId(id); }
  [[nodiscard]] bool becomes(const QString& id, DlStatus status) const {
    return waitUntil([&] { return record(id).status == status; });
  }
  bool ends(const QString& id) const {
    return waitUntil([&] { return !record(id).isUnderWay(); });
  }
  /// The file, or the part of it that was written last.
  QFileInfo fileOf(const QString& id) const {
    const QFileInfo file(record(id).filePath);
    const auto parts = file.dir().entryInfoList({file.fileName() + "*"}, QDir::Files, QDir::Time);
    return parts.isEmpty() ? file : parts.first();
  }
  /// The queue hears of the first ones a little later than they are written.
  bool holds(const QString& id, qint64 bytes) const {
    return waitUntil([&] { return fileOf(id).size() >= bytes && record(id).received > 0; });
  }
  QByteArray contentOf(const QString& id) const {
    return Files::read(fileOf(id).filePath()).valueOr({});
  }

  Store& store = Store::get();
  Downloads& queue = Downloads::get();
  Peers peers{{.size = {.films = 5, .series = 1}}};
  const QByteArray film = noise(400'000);
  bool isNetworkThere = true;
};
