#pragma once

#include "base/waiting.h"
#include "downloads/download.h"
#include "playback/recovery/stream_judge.h"

#include <QObject>
#include <map>

class Transfer;
struct FetchEnd;
struct Trial;

/// The queue that copies streams into files. Downloads run one at a time, in the queue's order, and
/// give way to whoever watches. Recordings go first and are never held back. Records are named by
/// their `key`; a pointer to one is good until the next change. Interface thread only.
class Downloads : public QObject {
  Q_OBJECT

public:
  /// How long a line that a viewer has let go is left alone: the next channel may want it.
  static constexpr Millis calm = 3s;

  static Downloads& get();
  /// Reads the stored queue, and goes on with it.
  void init();

  QList<const Download*> items() const;
  const Download* find(const QString& key) const { return recordOf(key).get(); }
  /// That source's record, else one of no source. Without a source, any of that id.
  const Download* forId(const QString& id, const QString& sourceId = {}) const;
  bool isDownloaded(const QString& id, const QString& sourceId) const;

  /// At the head of the queue. A title that is there already is left alone, unless it has failed.
  void start(const DownloadWish& wish);
  /// At its end. Gives the number of those that were new.
  int startMany(const QList<DownloadWish>& wishes);
  void pause(const QString& key);
  void resume(const QString& key);
  /// Deletes the file too.
  void remove(const QString& key);
  /// Ends a recording and keeps what there is. False when there is nothing: it has then failed.
  bool stopKeep(const QString& key);
  void moveItem(int from, int to);
  /// Removes the finished ones, or those of them that are `chosen`.
  void clearCompleted(const std::function<bool(const Download&)>& chosen = {});
  /// Where the user wants that: removes what was watched to its end since it was downloaded, unless
  /// something is playing.
  void pruneWatched();
  /// Whether a finished record still has its file. If not, it has failed from now on.
  bool verify(const QString& key);

  bool wifiOnly() const;
  void setWifiOnly(bool on);
  bool autoDeleteWatched() const;
  void setAutoDeleteWatched(bool on);
  bool blockedByWifi() const;
  void noteNetwork(bool isUnmetered);

signals:
  void changed();
  /// Only the figures of running transfers have changed; twice a second at most.
  void tick();
  /// A recording gets no bytes, or has failed.
  void recordingStalled(const QString& title, const QString& reason);

private:
  using Record = std::shared_ptr<Download>;

  Downloads();
  Record recordOf(const QString& key) const;
  Record make(const DownloadWish& wish) const;
  /// `parts`: a title, or the episodes of one series.
  QCoro::Task<> noteWhomItIsFor(QList<Record> parts);
  Transfer* transferOf(const Record& record) const;
  bool isHeld(const Download& download) const;
  int lostTurns(const Record& record) const;
  bool isDownloading() const;
  void failEmpty(const Record& record);
  static void discardFile(const Download& record);
  void drop(const Record& record);
  void tryNow(const Download& record);
  /// Leaves the record in that state, and ends its transfer.
  void halt(const Record& record, DlStatus status);

  /// After every change: starts and stops what must be, stores, and tells.
  void commit();
  void pump();
  QCoro::Task<> run(Record record);
  void giveWay(const Record& record);
  /// Until the judge lets it be tried again.
  void waitForTurn(const Record& record, const FetchEnd& end, StreamJudge::Verdict verdict);
  void conclude(Download& record, const FetchEnd& end, Millis took);
  void leaveAlone(const LineAccount& account, Millis span);
  /// Holds all downloads back until the disk has room for one.
  void waitForRoom();
  void followLines();
  void watchNetwork();

  bool _isLoaded = false;
  QList<Record> _items;
  QList<Transfer*> _transfers;
  std::map<QString, std::shared_ptr<Trial>> _trials;
  /// Run while nothing is downloaded from that account.
  std::map<LineAccount, Timer> _rests;
  /// Runs while the disk is full.
  Timer _roomWatch;
  Timer _calming;
  Timer _sampling;
  bool _unmetered = true;
  bool _watchesNetwork = false;
};
