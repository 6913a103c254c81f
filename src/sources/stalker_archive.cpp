#include "sources/stalker_archive.h"

#include "sources/stalker_catchup.h"
#include "sources/stalker_rows.h"

namespace {

constexpr qint64 mostPagesADay = 12;
constexpr size_t guidePagesAtOnce = 3;
/// From today. A portal's day may be ahead of this device's, but rarely is.
constexpr int tomorrow = 1;

/// Programmes in the order they came, each once.
struct Collection {
  /// Whether any was new.
  bool add(const QList<EpgProgram>& more) {
    const qsizetype before = programs.size();
    for (const EpgProgram& program : more) {
      if (ids.contains(program.programId)) continue;
      ids += program.programId;
      programs += program;
    }
    return programs.size() > before;
  }

  QList<EpgProgram> programs;
  QSet<QString> ids;
};

std::optional<EpgProgram> whatRanAt(const QList<EpgProgram>& programs, const QDateTime& time) {
  for (const EpgProgram& program : programs)
    if (program.end.isValid() && program.start <= time && time < program.end) return program;
  return std::nullopt;
}

qint64 lastPageAfter(const StalkerCatchup::Page& first) {
  const qint64 count = first.programs.size();
  if (count == 0) return 1;
  const qint64 perPage = first.perPage > 0 ? first.perPage : count;
  if (first.total > 0) return std::min((first.total + perPage - 1) / perPage, mostPagesADay);
  return count < perPage ? 1 : mostPagesADay;
}

} // namespace

QCoro::Task<Result<Json>> StalkerArchive::guidePage(QString channelId, QDate day, int page) {
  return _session.get({{"type", "epg"},
                       {"action", "get_simple_data_table"},
                       {"ch_id", StalkerRows::portalId(channelId)},
                       {"date", day.toString(Qt::ISODate)},
                       {"p", QString::number(page)}},
                      {2, 12s});
}

QCoro::Task<std::optional<QList<EpgProgram>>>
StalkerArchive::archiveDay(QString channelId, QDate day, QDateTime until) {
  const auto reply = co_await guidePage(channelId, day, 1);
  if (!reply) co_return QList<EpgProgram>();
  const auto first = StalkerCatchup::parsePage(*reply);
  if (!first) co_return std::nullopt;
  Collection found;
  found.add(first->programs);
  const qint64 last = lastPageAfter(*first);
  for (int number = 2; number <= last && !whatRanAt(found.programs, until);) {
    std::vector<QCoro::Task<Result<Json>>> asked;
    while (number <= last && asked.size() < guidePagesAtOnce)
      asked.push_back(guidePage(channelId, day, number++));
    bool hasNews = true;
    for (auto& reply : asked) {
      const auto page = StalkerCatchup::parsePage((co_await std::move(reply)).valueOr({}));
      hasNews = hasNews && page && found.add(page->programs);
    }
    if (!hasNews) break;
  }
  co_return found.programs;
}

QCoro::Task<> StalkerArchive::archivePrograms(MediaItem channel, Provider::ProgramSink show) {
  if (!co_await _session.connect()) {
    show({});
    co_return;
  }
  const QDateTime now = Clock::now();
  const int days = channel.archiveDays > 0 ? std::min(channel.archiveDays, 14) : 7;
  const auto cannotBeWatched = [&](const EpgProgram& program) {
    return !program.archive || !program.end.isValid() || program.end > now ||
           program.start < now.addSecs(-days * 24 * 3600);
  };
  Collection found;
  int emptyDays = 0;
  QList<int> offsets{0, tomorrow};
  for (int back = 1; back <= days; ++back) offsets << -back;
  for (const int offset : std::as_const(offsets)) {
    auto day = co_await archiveDay(channel.id, now.date().addDays(offset));
    if (day && !day->isEmpty()) {
      emptyDays = 0;
      day->removeIf(cannotBeWatched);
      found.add(*day);
    } else if (offset == tomorrow) {
      continue;
    } else if (++emptyDays == 2) {
      co_return;
    }
    const bool portalHasNoGuide = !day && offset == 0;
    if (!show(found.programs) || portalHasNoGuide) co_return;
  }
}

QCoro::Task<std::optional<EpgProgram>> StalkerArchive::programAt(QString channelId,
                                                                 QDateTime time) {
  if (!time.isValid() || !co_await _session.connect()) co_return std::nullopt;
  for (const int offset : {0, tomorrow, -1}) {
    const QDate date = time.toLocalTime().date().addDays(offset);
    const auto day = co_await archiveDay(channelId, date, time);
    if (const auto found = whatRanAt(day.value_or(QList<EpgProgram>()), time)) co_return found;
  }
  co_return std::nullopt;
}

QCoro::Task<std::optional<QString>> StalkerArchive::playUrl(QString channelId, EpgProgram program) {
  if (program.programId.isEmpty()) {
    const auto same = co_await programAt(channelId, StalkerCatchup::matchTime(program));
    if (!same) co_return std::nullopt;
    program = *same;
  }
  const Address::Query parameters{{"type", "tv_archive"},
                                  {"action", "create_link"},
                                  {"cmd", u"auto /media/%1.mpg"_qs.arg(program.programId)},
                                  {"series", ""},
                                  {"forced_storage", "0"},
                                  {"disable_ad", "0"},
                                  {"download", "0"},
                                  {"force_ch_link_check", "0"}};
  const QString link =
      StalkerRows::linkOf((co_await _session.get(parameters, {2, 15s})).valueOr({}));
  co_return link.isEmpty() ? std::nullopt : std::optional(link);
}
