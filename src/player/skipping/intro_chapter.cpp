#include "player/skipping/intro_chapter.h"

#include "base/json.h"
#include "base/pattern.h"
#include "playback/engine/engine_types.h"

#include <cmath>

namespace {

constexpr int mostChapters = 200;

QString normalized(const QString& title) {
  static const Pattern accentedE(u"[éèêë]");
  return accentedE.replaced(title.toLower().simplified(), u"e").replace(u'’', u'\'');
}

bool namesIntro(const QString& title) {
  static const Pattern names(
      uR"(^(?:\d+[ ._:-]*)?(?:intro(?:duction)?|opening(?: credits| theme| titles)?|)"
      uR"(generique(?: (?:de |d')?(?:debut|ouverture))?|op(?: ?\d+)?)$)");
  return names.test(normalized(title));
}

bool namesRecap(const QString& title) {
  static const Pattern names(uR"(^(?:\d+[ ._:-]*)?(?:recap(?:itulatif)?|previously(?: on\b.*)?|)"
                             uR"(precedemment(?: dans\b.*)?|resume(?: des episodes precedents)?|)"
                             uR"(dans les episodes precedents)$)");
  return names.test(normalized(title));
}

bool namesCredits(const QString& title) {
  static const Pattern names(
      uR"(^(?:\d+[ ._:-]*)?(?:(?:end |closing )?credits|ending(?: credits| theme)?|outro|)"
      uR"(ed(?: ?\d+)?|generique(?: de fin)?)$)");
  return names.test(normalized(title));
}

bool isBareNumber(const QString& title) {
  static const Pattern number(uR"(^(?:chap(?:ter|itre)?\.?\s*)?\d+$)", Pattern::IgnoreCase);
  return number.test(title);
}

/// The first chapter of such a name that is as short and as early as an opening is.
std::optional<IntroChapter> openingSpan(const QList<Chapter>& chapters, double duration,
                                        bool (*isNamed)(const QString&)) {
  for (qsizetype index = 0; index + 1 < chapters.size(); ++index) {
    const IntroChapter span{chapters[index].time, chapters[index + 1].time};
    const double length = span.end - span.start;
    if (!std::isfinite(length) || span.start < 0 || length <= 0) break;
    if (length >= 3 && length <= 180 && span.end <= 600 && span.end < duration &&
        isNamed(chapters[index].title))
      return span;
  }
  return std::nullopt;
}

/// For an engine that doesn't give its chapters as one list.
QCoro::Task<QList<Chapter>> readOneByOne(std::function<bool()> isCurrent,
                                         ChapterTimeline::PropertyReader readProperty) {
  QList<Chapter> chapters;
  const int count = (co_await readProperty(u"chapter-list/count"_qs)).toInt();
  if (count < 2 || count > mostChapters) co_return chapters;
  for (int index = 0; index < std::min(count, 60) && isCurrent(); ++index) {
    const auto time = numberIn(co_await readProperty(u"chapter-list/%1/time"_qs.arg(index)));
    if (!time || !isCurrent()) break;
    const QString title = co_await readProperty(u"chapter-list/%1/title"_qs.arg(index));
    chapters.append({*time, title});
  }
  co_return chapters;
}

} // namespace

QCoro::Task<ChapterTimeline> ChapterTimeline::read(double duration, std::function<bool()> isCurrent,
                                                   PropertyReader readProperty) {
  if (!isCurrent()) co_return ChapterTimeline();
  auto chapters = parseChapterList(co_await readProperty(u"chapter-list"_qs));
  if (!chapters && isCurrent()) chapters = co_await readOneByOne(isCurrent, readProperty);
  co_return isCurrent() ? from(*chapters, duration) : ChapterTimeline();
}

std::optional<QList<Chapter>> ChapterTimeline::parseChapterList(const QString& text) {
  const auto list = json::parse(text);
  if (!list || !list->is_array()) return std::nullopt;
  QList<Chapter> chapters;
  for (size_t index = 0; index < std::min<size_t>(list->size(), mostChapters); ++index) {
    const Json& entry = (*list)[index];
    if (const Json& time = json::at(entry, "time"); time.is_number())
      chapters.append({time.get<double>(), json::text(json::at(entry, "title"))});
  }
  return chapters;
}

ChapterTimeline ChapterTimeline::from(QList<Chapter> chapters, double duration) {
  if (duration <= 0 || chapters.size() < 2) return {};
  // Encoded sound may begin some hundredths of a second before the picture.
  for (Chapter& chapter : chapters)
    if (chapter.time > -1) chapter.time = std::max(chapter.time, 0.0);
  ChapterTimeline timeline{.intro = openingSpan(chapters, duration, namesIntro),
                           .recap = openingSpan(chapters, duration, namesRecap)};
  for (const auto& [time, title] : std::as_const(chapters)) {
    if (!std::isfinite(time)) continue;
    if (time > duration / 2 && time < duration && namesCredits(title))
      timeline.credits = {time, duration};
    if (time > 1 && time < duration) timeline.marks << time / duration;
    if (const QString name = title.trimmed(); !name.isEmpty() && !isBareNumber(name))
      timeline.named.append({time, name});
  }
  return timeline;
}

QString ChapterTimeline::nameAt(double position) const {
  const auto last = std::find_if(named.rbegin(), named.rend(),
                                 [=](const Chapter& chapter) { return chapter.time <= position; });
  return last == named.rend() ? QString() : last->title;
}
