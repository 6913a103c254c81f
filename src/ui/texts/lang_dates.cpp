#include "ui/texts/lang_dates.h"

#include "ui/texts/languages.h"

namespace {

QStringList namesIn(QStringView list) { return list.toString().split(u' '); }

} // namespace

QStringList LangDates::monthsShort() { return namesIn(Language::current().monthsShort); }

QStringList LangDates::monthsLong() { return namesIn(Language::current().monthsLong); }

QStringList LangDates::daysShort() { return namesIn(Language::current().daysShort); }

QStringList LangDates::daysLong() { return namesIn(Language::current().daysLong); }
