#pragma once

#include "base/waiting.h"

#include <QList>
#include <QString>

// Times are seconds.

struct Chapter {
  double time = 0;
  QString title;

  bool operator==(const Chapter&) const = default;
};

/// A marked span of a title: its intro, its recap or its credits.
struct IntroChapter {
  double start = 0;
  double end = 0;

  bool contains(double position) const { return start <= position && position < end; }
  bool operator==(const IntroChapter&) const = default;
};

/// What the chapters of a title's container tell. Their titles may be English or French.
struct ChapterTimeline {
  /// Gives one property of the engine as text; empty when there is none.
  using PropertyReader = std::function<QCoro::Task<QString>(const QString& name)>;

  std::optional<IntroChapter> intro;
  std::optional<IntroChapter> recap;
  std::optional<IntroChapter> credits;
  QList<double> marks; ///< where chapters begin, in shares of the whole
  QList<Chapter> named;

  /// `readProperty` is not called once `isCurrent` says no; the timeline is then empty.
  static QCoro::Task<ChapterTimeline> read(double duration, std::function<bool()> isCurrent,
                                           PropertyReader readProperty);
  /// None when the text is no list.
  static std::optional<QList<Chapter>> parseChapterList(const QString& text);
  static ChapterTimeline from(QList<Chapter> chapters, double duration);

  /// Empty before the first named chapter.
  QString nameAt(double position) const;
};
