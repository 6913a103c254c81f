#pragma once

#include "downloads/download.h"
#include "downloads/transfer/file_fetch.h"
#include "playback/recovery/stream_judge.h"
#include "sources/lines/provider_lines.h"

/// What a record has gone through that isn't whole yet.
struct Trial {
  explicit Trial(const LineClaim& claim) : judge(claim) {}
  StreamJudge judge;
  int cuts = 0;
  /// How often it was refused for so long that others came first.
  int lostTurns = 0;
  /// Why the provider turned the account away when it was last asked for that; empty if it didn't.
  QString lockout;
  std::optional<Millis> lockoutAskedAt;
};

/// One turn of a record: it takes a line, gets the address and fills the file, keeping the record's
/// figures up to date. It connects again and again: a download for as long as the judge lets it go
/// on, a recording until it is cancelled or can't go on. It must live until `run` has ended.
/// Interface thread only.
class Transfer : public QObject {
  Q_OBJECT

public:
  using Verdict = StreamJudge::Verdict;
  struct Outcome {
    FetchEnd end{};
    /// Of the judge, where the title isn't whole; else nothing is to be tried again.
    Verdict verdict{StreamEnd::Gone};
    /// Why the provider turns the account away; else empty.
    QString lockout;
  };

  Transfer(std::shared_ptr<Download> record, std::shared_ptr<Trial> trial);

  static LineClaim claimOf(const Download& record);
  static LineAccount accountOf(const Download& record) { return claimOf(record).account; }

  /// Ends when the line is let go and the file is closed.
  QCoro::Task<Outcome> run();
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
  QCoro::Task<Outcome> download();
  QCoro::Task<Outcome> keepRecording();
  /// Gives an end when the recording can't go on.
  QCoro::Task<std::optional<FetchEnd>> recordOnce();
  /// Whether a channel that is there in pieces only may be so because somebody else has the line:
  /// the list of its pieces needs none at many providers.
  QCoro::Task<bool> mayBeTaken(FetchEnd end);
  void takeLine();
  QCoro::Task<FetchEnd> attempt();
  /// For where nothing has arrived: it may lie in another form.
  QCoro::Task<FetchEnd> tryOthers(QStringList urls, FetchEnd first);
  QCoro::Task<FetchEnd> fetch(QString url);
  /// Empty when there is none, or once this is cancelled.
  QCoro::Task<QString> link();
  StreamReport reportOf(const FetchEnd& end) const;
  /// Ends early once this is cancelled.
  template <class T> QCoro::Task<T> answerOf(QCoro::Task<T> asked);
  QCoro::Task<> rest(Millis span);
  /// Waits for a line that others have, and says so.
  QCoro::Task<> untilLeft();
  /// Between two channels or episodes a viewer holds no line for a moment: that is no end.
  bool isLeft() const;
  /// A viewer who leaves ends it early, and so does a panel that names a free line again.
  QCoro::Task<> restBeforeRetry(Verdict verdict, Millis since);
  QCoro::Task<bool> hasFreeLine();
  QCoro::Task<QString> reasonFor(StreamEnd why);
  /// Asks the provider whether it still lets the account in, once a minute; empty if it does.
  QCoro::Task<QString> lockoutFor(StreamEnd why);
  void noteServed(const QString& url);
  void noteStall(const QString& reason);

  const std::shared_ptr<Download> _record;
  const std::shared_ptr<Trial> _trial;
  const LineClaim _claim;
  const std::shared_ptr<FetchFile> _file;
  LineLease _lease;
  std::shared_ptr<FileFetch> _fetch;
  /// A channel's that has worked, where addresses last.
  QString _liveUrl;
  int _otherFiles = 0; ///< in a row
  bool _isServed = false;
  bool _isCancelled = false;
  /// Ends the wait for a link or the judge, or the pause between two connections.
  std::function<void()> _stopWaiting;
  Millis _sampledAt{};
};
