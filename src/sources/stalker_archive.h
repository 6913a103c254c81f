#pragma once

#include "sources/provider.h"
#include "sources/stalker_session.h"

/// Past programmes on a portal. Its owner, and the session, must outlive its tasks.
class StalkerArchive {
public:
  explicit StalkerArchive(StalkerSession& session) : _session(session) {}

  /// Goes back day by day, and hands `show` all that was found so far after each.
  QCoro::Task<> archivePrograms(MediaItem channel, Provider::ProgramSink show);
  /// The programme that ran at that time.
  QCoro::Task<std::optional<EpgProgram>> programAt(QString channelId, QDateTime time);
  /// The address that plays it, also for a programme of another guide.
  QCoro::Task<std::optional<QString>> playUrl(QString channelId, EpgProgram program);

private:
  /// Empty after a failure; none when the portal has no such list at all. It is read no further
  /// than to the programme that ran at `until`.
  QCoro::Task<std::optional<QList<EpgProgram>>> archiveDay(QString channelId, QDate day,
                                                           QDateTime until = {});
  QCoro::Task<Result<Json>> guidePage(QString channelId, QDate day, int page);

  StalkerSession& _session;
};
