#pragma once

#include "media/media_item.h"

#include <QList>
#include <QString>
#include <QStringList>

#include <optional>

/// What tells apart titles that clean to the same text: dates, orientation marks, numbers.
struct EpisodeTag {
  QString tag;     ///< The marks in a normal form, such as "2024-03-12 v".
  QString marks;   ///< The same marks as they stand in the title.
  QStringList seq; ///< Short numbers in brackets, without leading zeros.
};

/// Reads the titles of providers, such as "FR| 12 | Le Parrain (1972) FHD": cleans them, tells
/// their language and quality, and groups the versions of one title into a card.
///
/// All functions are pure, never fail, and may be called from any thread. A year later than next
/// year is never taken for one.
class Quality {
public:
  /// The title without codes, tags, brackets and separators; unchanged when nothing would be left.
  /// Each thread remembers its latest results.
  static QString cleanTitle(const QString& title);
  /// The cleaned title, without a trailing year that `year` or the title's own marks confirm.
  /// With `lenient` (series) the year goes unless `year` contradicts it.
  static QString displayTitle(const QString& title, const QString& year = {}, bool lenient = false);
  /// The same for an item, with the year that `yearOf` gives.
  static QString displayTitle(const MediaItem& item);
  /// Other rules may have read that name from what a provider wrote: of "D+ - Up (2009)" an earlier
  /// version kept "D+ Up". It holds all words of the title, and else only marks and what is
  /// written.
  static bool isReadingOf(const QString& name, const QString& written);
  /// The year that stands in brackets or after a separator; empty when there is none.
  static QString markedYear(const QString& title);
  /// The year that the provider gives apart from the title or marks in it; else empty, for a year
  /// may belong to the name, as in "Death Race 2000".
  static QString yearOf(const MediaItem& item);
  /// Whether a title that was kept under the card's id may be this one. Not where their years are
  /// known and more than one apart: providers correct them. A name may have another year than the
  /// provider gives apart from it.
  static bool mayBeOfOneYear(const VariantGroup& card, const MediaItem& kept);
  /// The title is nothing but one tag, such as "VOSTFR".
  static bool isTagOnly(const QString& title);
  static EpisodeTag episodeTag(const QString& title);

  /// "MULTI", "VF", "VOSTFR", "VO", a leading code such as "DE", or nothing.
  static QString languageOf(const QString& title);
  /// 4 for 4K, 3 for FHD, 2 for HD, 1 for SD, 0 when the title doesn't tell.
  static int qRank(const QString& title);
  /// Names one version among others, such as "1080p · HEVC · MULTI".
  static QString label(const QString& title);
  /// The versions to fall back on from 4K, best first; none unless there are both sorts.
  static std::optional<QList<MediaItem>> belowUhd(const QList<MediaItem>& versions);

  /// Groups items of one kind into cards, in the order of first appearance; cards with a cover
  /// come first unless `keepOrder` is set. A long list is spread over all cores and still takes
  /// a while: not for the interface thread. Move the list in, and its items are not copied.
  static QList<VariantGroup> dedupe(QList<MediaItem> items, bool keepOrder = false);
  /// For each card that `dedupe` makes with `keepOrder`, the positions of its versions in `items`.
  static QList<QList<qsizetype>> groupPositions(const QList<MediaItem>& items);
  /// The version with the lowest id leads a card.
  static bool isLowerId(const QString& id, const QString& other);
  /// What the versions of one film have in common.
  static QString groupKey(const MediaItem& item, const QString& year);
  /// Lower case, without accents and punctuation, words parted by one space.
  static QString foldTitle(const QString& text);
  /// The file name of a poster of the movie database; empty for any other cover.
  static QString posterId(const QString& cover);
};
