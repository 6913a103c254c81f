#pragma once

#include <QStringList>

/// The names of months (January first) and days (Monday first) in the current language.
namespace LangDates {

QStringList monthsShort();
QStringList monthsLong();
QStringList daysShort();
QStringList daysLong();

} // namespace LangDates
