#pragma once

#include "notices/notice_desk.h"

#include <map>

/// The program's notices to the system. One that is scheduled comes only while the program runs. A
/// system that can't show any is no failure. Interface thread only.
class Notices {
public:
  static Notices& get();

  /// False when the system didn't take it.
  QCoro::Task<bool> show(Notice notice);
  /// For ten minutes before `start`, or soon when that is past. False when there will be none.
  /// Without an `id` the title stands for one.
  QCoro::Task<bool> scheduleProgramReminder(QString title, QString channel, QDateTime start,
                                            std::optional<int> id = {});
  void cancelReminder(int id);
  void notifyRecordingDone(const QString& title);

private:
  struct Scheduled {
    Notice notice;
    QDateTime moment;
  };

  Notices() = default;
  void showWhatIsDue();

  const std::unique_ptr<NoticeDesk> _desk = NoticeDesk::ofThisSystem();
  std::map<int, Scheduled> _scheduled;
  Timer _timer;
};
