#pragma once

#include "base/worker.h"
#include "relay/stored_title.h"
#include "sources/lines/provider_lines.h"

#include <QSet>

class RelayWorker;

/// The relay, as the interface thread sees it. The relay downloads pieces of films and episodes
/// before they are asked for, and serves them to the media engine, filling the holes from the
/// provider. It runs one job at a time, on a thread that starts with the first.
///
/// Every failure is silent, and means that the title is played from its provider.
class Relay {
public:
  static Relay& get();

  /// The switch is on, and there is a folder for the pieces.
  static bool isUsable();

  // The job. A new one ends the one before.

  /// Stores what is missing at the beginning of these bytes, under a lease that gives way to
  /// everybody. `mayOpen` has the last word before the provider is asked. Answers, at the job's
  /// end, whether the provider cut it short.
  QCoro::Task<bool> fetch(QString url, qint64 from, qint64 most, std::function<bool()> mayOpen);
  /// Drops all titles but this and `keep`, and begins to store its first bytes; answers whether a
  /// job runs. It takes no lease: it is for a playback that holds one and has no more use for it.
  QCoro::Task<bool> start(QString url, QSet<QString> keep, qint64 most);
  void stop();
  /// The job's address; empty while there is none.
  const QString& current() const { return _current; }
  /// When the last stream of this address's account closed, be it the relay's or another of ours.
  std::optional<Millis> releasedAt(const QString& url) const;

  // What is stored. It lags by half a second while a job runs.

  /// Empty for an address of which nothing is known.
  StoredTitle stored(const QString& url) const;
  qint64 storedBytes() const;
  /// Enough is there to play it from the relay.
  bool has(const QString& url) const;
  /// Ends the job and answers the address to play it at; empty unless it `has` it. Whoever plays
  /// holds the lease for the relay's connection.
  QString localUrlFor(const QString& url);
  /// The provider's bytes per second while it fills a hole for the engine; else 0.
  double gapBps() const { return _gapBps; }

  QCoro::Task<> keepOnly(QSet<QString> keep);
  /// Drops whole titles that are not wanted, the least recently used first.
  QCoro::Task<> trimTo(qint64 most, QSet<QString> wanted);
  QCoro::Task<> dropPiecesOutside(QString url, QList<ByteSpan> wanted);

private:
  Relay() = default;
  /// Runs `order(RelayWorker&)` on the worker's thread. Orders are carried out in their order.
  template <class Order> auto ask(Order order);
  QCoro::Task<bool> plan(QString url, qint64 from, qint64 most);
  QCoro::Task<bool> download(std::function<bool()> mayOpen);
  QCoro::Task<> hangUp(LineLease lease);

  std::optional<Worker> _thread;
  RelayWorker* _worker = nullptr; ///< touched on its thread only
  QList<StoredTitle> _titles;
  double _gapBps = 0;

  Turn _job;
  QString _current;
  LineLease _lease;
  bool _opened = false;
  std::optional<Millis> _releasedAt;
};
