#include "media/episode_name.h"

#include "base/pattern.h"
#include "media/episode_number.h"
#include "media/quality.h"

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

/// Providers often fill an episode's name with its number, or with the name of the series.
bool saysSomething(const QString& name, const QString& series) {
  static const Pattern number(uR"((?:^|\s)(?:episode|[éÉ]pisode|[éÉ]p|ep)\.?\s*\d+\b)",
                              Pattern::IgnoreCase);
  QString untagged = Quality::cleanTitle(name);
  while (const auto mark = EpisodeMark::in(untagged))
    untagged.remove(mark->start, mark->end - mark->start);
  const QString rest = lettersOf(number.replaced(withoutYears(untagged), u""));
  return !rest.isEmpty() && rest != lettersOf(series) && rest != lettersOf(withoutYears(series));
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
  const QString before = lettersOf(withoutYears(name.first(mark->start)));
  const bool isRepeated = before.isEmpty() || before == lettersOf(withoutYears(series));
  const QString own = separators.replaced(name.sliced(mark->end), u"");
  return isRepeated && !own.isEmpty() ? own : name;
}
