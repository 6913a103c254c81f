#include "sources/stalker_catchup.h"

#include "base/clock.h"
#include "base/pattern.h"
#include "media/html_entities.h"

namespace {

/// Beyond this a number is neither a count nor a date.
constexpr double largest = 1e14;

std::optional<qint64> wholeNumber(const Json& value) {
  bool isNumber = false;
  const double number = json::text(value).toDouble(&isNumber);
  return isNumber && std::abs(number) < largest ? std::optional(qint64(number)) : std::nullopt;
}

QDateTime clockTime(const Json& value) {
  static const Pattern shape(uR"(^\d{4}-\d\d-\d\d[ T]\d\d:\d\d)");
  QString text = json::text(value).trimmed();
  if (!shape.test(text)) return {};
  text[10] = u'T';
  return QDateTime::fromString(text, Qt::ISODate).toLocalTime();
}

QDateTime epochTime(const Json& value) {
  const qint64 count = wholeNumber(value).value_or(0);
  if (count <= 0) return {};
  return QDateTime::fromMSecsSinceEpoch(count <= 100'000'000'000 ? count * 1000 : count);
}

QDateTime endOf(const Json& row, const QDateTime& start) {
  if (const QDateTime end = epochTime(json::at(row, "stop_timestamp")); end.isValid()) return end;
  const qint64 seconds = wholeNumber(json::at(row, "duration")).value_or(0);
  return seconds >= 1 ? start.addSecs(seconds) : clockTime(json::at(row, "time_to"));
}

} // namespace

bool StalkerCatchup::isYes(const Json& value) {
  if (const auto number = wholeNumber(value)) return *number != 0;
  const QString word = json::text(value).trimmed().toLower();
  return word == u"true" || word == u"yes" || word == u"on";
}

bool StalkerCatchup::channelHasArchive(const Json& channelRow) {
  return std::ranges::any_of(std::array{"tv_archive", "archive", "enable_tv_archive"},
                             [&](const char* key) { return isYes(json::at(channelRow, key)); });
}

int StalkerCatchup::archiveDaysOf(const Json& duration) {
  const int count = int(std::clamp<qint64>(wholeNumber(duration).value_or(0), 0, 1'000'000));
  return count <= 30 ? count : (count + 23) / 24;
}

std::optional<EpgProgram> StalkerCatchup::programOf(const Json& row) {
  const QString id = json::text(json::at(row, "id")).trimmed();
  QDateTime start = epochTime(json::at(row, "start_timestamp"));
  if (!start.isValid()) start = clockTime(json::at(row, "time"));
  if (id.isEmpty() || id == u"null" || !start.isValid()) return std::nullopt;

  const QDateTime end = endOf(row, start);
  const auto textOf = [&](std::initializer_list<std::string_view> names) {
    return withoutEntities(json::text(json::first(row, names))).trimmed();
  };
  const QString title = textOf({"name", "title"});
  return EpgProgram{.title = title.isEmpty() ? u"—"_qs : title,
                    .description = textOf({"descr", "description"}),
                    .start = start,
                    .end = end.isValid() && end > start ? end : QDateTime(),
                    .archive =
                        !row.contains("mark_archive") || isYes(json::at(row, "mark_archive")),
                    .programId = id};
}

std::optional<StalkerCatchup::Page> StalkerCatchup::parsePage(const Json& js) {
  const Json& rows = js.is_array() ? js : json::at(js, "data");
  if (!rows.is_array()) return std::nullopt;
  const auto count = [&js](const char* key) {
    return std::max<qint64>(wholeNumber(json::at(js, key)).value_or(0), 0);
  };
  Page page{.perPage = count("max_page_items"), .total = count("total_items")};
  for (const Json& row : rows)
    if (const auto program = programOf(row)) page.programs += *program;
  return page;
}

QDateTime StalkerCatchup::matchTime(const EpgProgram& program) {
  const QDateTime& start = program.start;
  if (!start.isValid()) return {};
  const qint64 length = start.msecsTo(program.end);
  const QDateTime middle = start.addMSecs(length > 0 ? length / 2 : 60'000);
  return std::max(start, std::min(middle, Clock::now()));
}
