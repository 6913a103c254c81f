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
  /// Asked when a notice is due: somebody may be watching whom it isn't for.
  using Condition = std::function<QCoro::Task<bool>()>;
  /// For ten minutes before `start`, or soon when that is past. False when there will be none.
  /// Without an `id` the title stands for one.
  QCoro::Task<bool> scheduleProgramReminder(QString title, QString channel, QDateTime start,
                                            std::optional<int> id = {}, Condition mayShow = {});
  void cancelReminder(int id);
  void notifyRecordingDone(const QString& title);

private:
  struct Scheduled {
    Notice notice;
    QDateTime moment;
    Condition mayShow;
  };

  Notices() = default;
  QCoro::Task<> showIfWanted(Scheduled due);
  void showWhatIsDue();

  const std::unique_ptr<NoticeDesk> _desk = NoticeDesk::ofThisSystem();
  std::map<int, Scheduled> _scheduled;
  Timer _timer;
};
