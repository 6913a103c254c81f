#include "media/episode_name.h"

#include "base/pattern.h"
#include "media/episode_number.h"
#include "media/quality.h"
#include "media/title_reading.h"

namespace {

QString withoutYears(const QString& text) {
  static const Pattern year(uR"(\b(?:19|20)\d{2}\b)");
  return year.replaced(text, u"");
}

QString lettersOf(const QString& text) {
  QString letters = text.toLower();
  letters.removeIf([](QChar c) { return !c.isLetterOrNumber(); });
  return letters;
}

/// "Dark S01 FR" and "Dark (S01)" are the series "Dark".
QString lettersOfSeries(const QString& name) {
  return lettersOf(withoutYears(TitleReading::of(name, true).title));
}

/// Providers often fill an episode's name with its number, or with the name of the series.
bool saysSomething(const QString& name, const QString& series) {
  static const Pattern number(uR"((?:^|\s)(?:episode|[éÉ]pisode|[éÉ]p|ep)\.?\s*\d+\b)",
                              Pattern::IgnoreCase);
  QString untagged = Quality::cleanTitle(name);
  while (const auto mark = EpisodeMark::in(untagged))
    untagged.remove(mark->start, mark->end - mark->start);
  const QString rest = number.replaced(withoutYears(untagged), u"");
  return !lettersOf(rest).isEmpty() && lettersOf(rest) != lettersOf(series) &&
         lettersOfSeries(rest) != lettersOfSeries(series);
}

} // namespace

QString episodeName(const QString& title, const QString& series, int number) {
  static const Pattern languageTag(
      uR"(^(?:FR|VF|VFF|VFQ|VO|VOST|VOSTFR|EN|ENG|MULTI|TRUEFRENCH)\b[\s|:\-]*)",
      Pattern::IgnoreCase);
  static const Pattern separators(uR"(^[\s|:·–\-]+)");
  const QString name = languageTag.replaced(title.trimmed(), u"").trimmed();
  bool isNumber = false;
  if ((name.toInt(&isNumber) == number && isNumber) || !saysSomething(name, series)) return {};
  const auto mark = EpisodeMark::in(name);
  if (!mark) return name;
  const QString before = withoutYears(name.first(mark->start));
  const bool isRepeated =
      lettersOf(before).isEmpty() || lettersOfSeries(before) == lettersOfSeries(series);
  const QString own = separators.replaced(name.sliced(mark->end), u"");
  return isRepeated && !own.isEmpty() ? own : name;
}
