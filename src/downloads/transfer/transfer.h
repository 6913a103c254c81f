#pragma once

#include "downloads/download.h"
#include "downloads/transfer/file_fetch.h"
#include "sources/lines/provider_lines.h"

/// One turn of a record: it takes a line, gets the address and fills the file, keeping the record's
/// figures up to date. A download makes one attempt. A recording connects again and again, until it
/// is cancelled or can't go on. It must live until `run` has ended. Interface thread only.
class Transfer : public QObject {
  Q_OBJECT

public:
  explicit Transfer(std::shared_ptr<Download> record) : _record(std::move(record)) {}

  static LineAccount accountOf(const Download& record);

  /// Ends when the line is let go and the file is closed.
  QCoro::Task<FetchEnd> run();
  void cancel();
  /// Takes the bytes and the speed into the record.
  void sample();

  const std::shared_ptr<Download>& record() const { return _record; }

signals:
  /// Bytes have begun to come, or a recording has begun to wait.
  void changed();
  /// Somebody with precedence wants the line.
  void lineWanted();
  /// Nothing is being recorded, for this reason. Comes once until bytes come again.
  void stalled(const QString& reason);

private:
  /// None when it has left the line to a viewer: it begins anew once that has gone.
  QCoro::Task<std::optional<FetchEnd>> keepRecording();
  QCoro::Task<FetchEnd> attempt();
  QCoro::Task<FetchEnd> tryOtherContainers(QString url, FetchEnd first);
  QCoro::Task<FetchEnd> fetch(QString url, FileFetch::Mode mode);
  /// Empty when there is none, or once this is cancelled.
  QCoro::Task<QString> link();
  QCoro::Task<> rest(Millis span);
  /// Waits for a line that others have, and says so.
  QCoro::Task<> untilLeft(LineClaim claim);
  /// Between two channels or episodes a viewer holds no line for a moment: that is no end.
  static bool isLeft(const LineAccount& account);
  /// A viewer who leaves ends it early.
  QCoro::Task<> restBeforeRetry(Millis pause);
  /// Somebody watches on an account that may have only one line.
  bool hasRival() const;
  void noteServed(const QString& url);
  void noteStall(const QString& reason);
  void endStall();

  const std::shared_ptr<Download> _record;
  LineLease _lease;
  std::shared_ptr<FileFetch> _fetch;
  bool _isServed = false;
  bool _isCancelled = false;
  /// Ends the wait for a link, or the pause between two connections.
  std::function<void()> _stopWaiting;
  Millis _sampledAt{};
  std::optional<Millis> _stalledAt;
};
