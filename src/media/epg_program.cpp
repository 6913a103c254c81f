#include "media/epg_program.h"

#include "base/clock.h"
#include "base/pattern.h"
#include "media/html_entities.h"

#include <algorithm>

namespace {

/// Panels send guide texts in Base64, but not all of them do, and many a word is valid Base64:
/// "Film" would give a control character, "Kids" would give "*'l".
QString decodedText(const Json& value) {
  static const Pattern word(u"^(?:[A-Za-z][a-z]*|[A-Z]+)$");
  static const Pattern plainWord(u"^[A-Za-z0-9]+$");
  const QString text = json::text(value);
  if (text.size() % 4 != 0) return text;
  const auto bytes =
      QByteArray::fromBase64Encoding(text.toUtf8(), QByteArray::AbortOnBase64DecodingErrors);
  if (!bytes || !(*bytes).isValidUtf8()) return text;
  const QString decoded = QString::fromUtf8(*bytes);
  const auto isReadable = [](QChar c) { return c.isPrint() || c.isSpace() || c.isSurrogate(); };
  return std::ranges::all_of(decoded, isReadable) && (!word.test(text) || plainWord.test(decoded))
             ? decoded
             : text;
}

QDateTime timeOf(const Json& seconds) {
  constexpr qint64 endOfYear9999 = 253'402'300'799;
  const qint64 value = json::text(seconds).toLongLong();
  return value >= 1 && value <= endOfYear9999 ? QDateTime::fromSecsSinceEpoch(value) : QDateTime();
}

/// "2025-03-03 09:05:00", by the panel's clock.
QDateTime localTimeOf(const Json& text, const QTimeZone& zone) {
  const QDateTime told =
      QDateTime::fromString(json::text(text).left(19), u"yyyy-MM-dd HH:mm:ss"_qs);
  if (!told.isValid() || !zone.isValid()) return told;
  return QDateTime(told.date(), told.time(), zone).toLocalTime();
}

} // namespace

EpgProgram EpgProgram::fromXtream(const Json& row, const QTimeZone& panelsZone) {
  const auto momentOf = [&](const char* stamp, const char* text) {
    const QDateTime moment = timeOf(json::at(row, stamp));
    return moment.isValid() ? moment : localTimeOf(json::at(row, text), panelsZone);
  };
  const QString title = withoutEntities(decodedText(json::at(row, "title")));
  return {.title = title.isEmpty() ? u"—"_qs : title,
          .description = withoutEntities(decodedText(json::at(row, "description"))),
          .start = momentOf("start_timestamp", "start"),
          .end = momentOf("stop_timestamp", "end"),
          .archive = json::text(json::at(row, "has_archive"), u"0"_qs) != u"0"};
}

EpgProgram EpgProgram::shifted(int minutes) const {
  EpgProgram moved = *this;
  for (QDateTime* time : {&moved.start, &moved.end})
    if (time->isValid()) *time = time->addSecs(60LL * minutes);
  return moved;
}

QList<EpgProgram> EpgProgram::shiftAll(QList<EpgProgram> programs, int minutes) {
  if (minutes != 0)
    for (EpgProgram& program : programs) program = program.shifted(minutes);
  return programs;
}

QList<EpgProgram> EpgProgram::withReplays(QList<EpgProgram> programs) {
  if (std::ranges::none_of(std::as_const(programs), &EpgProgram::archive))
    for (EpgProgram& program : programs) program.archive = true;
  return programs;
}

std::optional<EpgProgram> EpgProgram::runningAt(const QList<EpgProgram>& programs,
                                                const QDateTime& time) {
  std::optional<EpgProgram> latest;
  for (const EpgProgram& program : programs) {
    const bool isOver = program.end.isValid() && program.end <= time;
    if (program.start > time || isOver) continue;
    if (!latest || latest->start < program.start) latest = program;
  }
  return latest;
}

std::optional<ProgramOnAir> EpgProgram::progressAt(const QDateTime& time) const {
  const qint64 seconds = start.secsTo(end); // 0 when either is unknown
  if (seconds < 1 || time < start || time >= end) return std::nullopt;
  return ProgramOnAir{.progress = double(start.secsTo(time)) / double(seconds),
                      .minutesLeft = int((time.secsTo(end) + 59) / 60)};
}

bool EpgProgram::isPast() const { return end.isValid() && end < Clock::now(); }

bool EpgProgram::isNow() const {
  const QDateTime now = Clock::now();
  return start.isValid() && end.isValid() && start <= now && now < end;
}

QString EpgProgram::timeLabel() const {
  return start.isValid() ? start.toLocalTime().toString(u"HH:mm") : QString();
}

int EpgProgram::durationMinutes() const {
  return start.isValid() && end.isValid() ? std::max(1, int(start.secsTo(end) / 60)) : 0;
}
