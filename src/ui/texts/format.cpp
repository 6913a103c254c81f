#include "ui/texts/format.h"

#include "base/clock.h"
#include "ui/texts/i18n.h"
#include "ui/texts/lang_dates.h"

namespace {

QString twoDigits(int value) { return QString::number(value).rightJustified(2, u'0'); }

QString hoursAndMinutes(int minutes, const QString& between) {
  if (minutes < 60) return u"%1 min"_qs.arg(minutes);
  return QString::number(minutes / 60) + between + twoDigits(minutes % 60);
}

} // namespace

QString Format::clock(const QDateTime& time) { return time.toLocalTime().toString(u"HH:mm"); }

QString Format::date(const QDateTime& time) { return time.toLocalTime().toString(u"dd/MM/yyyy"); }

QString Format::day(const QDateTime& time) {
  if (!time.isValid()) return {};
  const QDate day = time.toLocalTime().date();
  switch (Clock::now().date().daysTo(day)) {
  case -1: return I18n::l("Hier", "Yesterday");
  case 0: return I18n::l("Aujourd'hui", "Today");
  case 1: return I18n::l("Demain", "Tomorrow");
  default: break;
  }
  return u"%1 %2 %3"_qs.arg(LangDates::daysShort().at(day.dayOfWeek() - 1),
                            QString::number(day.day()),
                            LangDates::monthsShort().at(day.month() - 1));
}

QString Format::playTime(int seconds) {
  const QString withinHour = twoDigits(seconds / 60 % 60) + u':' + twoDigits(seconds % 60);
  return seconds < 3600 ? withinHour : QString::number(seconds / 3600) + u':' + withinHour;
}

QString Format::length(int minutes) { return hoursAndMinutes(minutes, u" h "_qs); }

QString Format::shortLength(int minutes) { return hoursAndMinutes(minutes, u"h"_qs); }

QString Format::timeLeft(int minutes) {
  if (minutes < 60) return I18n::l("encore %1 min", "%1 min left").arg(minutes);
  return I18n::l("encore %1", "%1 left").arg(length(minutes));
}

QString Format::span(int seconds) {
  if (seconds < 60) return u"%1 s"_qs.arg(seconds);
  const QString minutes = length(seconds / 60);
  if (seconds >= 3600) return minutes + u" min"_qs;
  return seconds % 60 == 0 ? minutes : minutes + u' ' + span(seconds % 60);
}

QString Format::shortSpan(int seconds) {
  if (seconds < 60) return u"%1s"_qs.arg(seconds);
  const QString minutes = u"%1min"_qs.arg(seconds / 60);
  return seconds % 60 == 0 ? minutes : minutes + u' ' + shortSpan(seconds % 60);
}

QString Format::labelled(const QString& label, const QString& value) {
  return label + (I18n::isFrench() ? u"\u00a0: "_qs : u": "_qs) + value;
}

QString Format::decimal(double value, int digits) {
  return QString::number(value, 'f', digits).replace(u'.', I18n::l(",", "."));
}

QString Format::size(qint64 bytes) {
  constexpr double kilo = 1024, mega = kilo * kilo, giga = mega * kilo;
  const auto count = double(bytes);
  const QString number = count >= giga   ? decimal(count / giga) + u" G"_qs
                         : count >= mega ? QString::number(qRound(count / mega)) + u" M"_qs
                                         : QString::number(qRound(count / kilo)) + u" K"_qs;
  return number + (I18n::isFrench() ? u'o' : u'B');
}
