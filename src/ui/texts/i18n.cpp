#include "ui/texts/i18n.h"

#include "ui/texts/languages.h"
#include "ui/texts/translation_table.h"

#include <QLocale>

#include <cmath>
#include <map>
#include <mutex>

namespace {

std::optional<AppLang> withCode(QStringView code) {
  for (const Language& language : Language::all())
    if (code.compare(language.code, Qt::CaseInsensitive) == 0) return language.id;
  return std::nullopt;
}

std::optional<QString> translate(AppLang lang, const QString& english) {
  if (lang == AppLang::fr || lang == AppLang::en) return std::nullopt;
  static std::mutex mutex;
  static std::map<AppLang, TranslationTable> tables;
  const std::scoped_lock lock(mutex);
  auto table = tables.find(lang);
  if (table == tables.end()) {
    const auto file = u":/assets/translations/%1.json"_qs.arg(Language::of(lang).code);
    table = tables.emplace(lang, TranslationTable::read(file)).first;
  }
  return table->second.translate(english);
}

/// The spaces inside « » and before : ; ! ? and % hold their line together.
QString withFixedSpaces(QString french) {
  constexpr QChar fixed = QChar::Nbsp;
  for (qsizetype at = french.indexOf(u' '); at >= 0; at = french.indexOf(u' ', at + 1)) {
    const QChar before = at > 0 ? french.at(at - 1) : QChar();
    const QStringView after = QStringView(french).sliced(at + 1);
    const bool isPercent = after.startsWith(u'%') && !(after.size() > 1 && after[1].isDigit());
    if (before == u'«' || isPercent ||
        (!after.isEmpty() && QStringView(u":;!?»").contains(after[0])))
      french[at] = fixed;
  }
  return french;
}

} // namespace

QString I18n::l(const QString& fr, const QString& en) {
  const auto current = lang();
  return current == AppLang::fr ? withFixedSpaces(fr) : translate(current, en).value_or(en);
}

QString I18n::plural(double number, const QString& one, const QString& more) {
  const bool isOne = lang() == AppLang::fr ? std::abs(number) < 2 : number == 1;
  return isOne ? one : more;
}

QString I18n::counted(qint64 number, const QString& one, const QString& more) {
  return plural(double(number), one, more).arg(number);
}

AppLang I18n::lang() {
  follow();
  return get()._lang;
}

void I18n::setLang(AppLang lang) {
  if (get()._lang.exchange(lang) != lang) emit get().changed();
}

QString I18n::code(AppLang lang) { return Language::of(lang).code.toString(); }

AppLang I18n::resolve(const QString& code) { return withCode(code).value_or(detect()); }

AppLang I18n::detect() {
  // Not the locale's name: on Windows that is the format of dates and numbers.
  return withCode(QLocale().uiLanguages().value(0).section(u'-', 0, 0)).value_or(AppLang::en);
}

std::optional<QString> translateEnglish(const QString& code, const QString& english) {
  return translate(withCode(code).value_or(AppLang::en), english);
}
