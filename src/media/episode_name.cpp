#include "media/episode_name.h"

#include "base/pattern.h"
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
  static const Pattern mark(uR"(\bS\d{1,2}\s*E\d{1,3}\b)", Pattern::IgnoreCase);
  static const Pattern number(uR"((?:^|\s)(?:episode|[éÉ]pisode|[éÉ]p|ep)\.?\s*\d+\b)",
                              Pattern::IgnoreCase);
  const QString untagged = mark.replaced(Quality::cleanTitle(name), u"");
  const QString rest = lettersOf(number.replaced(withoutYears(untagged), u""));
  return !rest.isEmpty() && rest != lettersOf(series) && rest != lettersOf(withoutYears(series));
}

} // namespace

QString episodeName(const QString& title, const QString& series) {
  static const Pattern languageTag(
      uR"(^(?:FR|VF|VFF|VFQ|VO|VOST|VOSTFR|EN|ENG|MULTI|TRUEFRENCH)\b[\s|:\-]*)",
      Pattern::IgnoreCase);
  static const Pattern numbered(uR"(^(.*?)\bS\d{1,2}\s*E\d{1,3}\b[\s|:·–\-]*(?=\S))",
                                Pattern::IgnoreCase);
  const QString name = languageTag.replaced(title.trimmed(), u"").trimmed();
  if (!saysSomething(name, series)) return {};
  const Match head = numbered.match(name);
  const QString before = lettersOf(withoutYears(head.text(1)));
  const bool isRepeated = head && (before.isEmpty() || before == lettersOf(withoutYears(series)));
  return isRepeated ? name.sliced(head.end()) : name;
}
