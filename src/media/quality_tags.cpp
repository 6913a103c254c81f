/*
 * Turns the quality and language tags in a title into a rank from 0 to 4 and into a short label.
 * Ranks come from a few loose patterns tried from the highest down, and belowUhd uses them to drop
 * the top versions and order the rest. Labels use a finer tag list: matches are renamed to one
 * spelling, freed of duplicates and put in a fixed order, and a title without tags falls back to
 * its name.
 */
#include "base/pattern.h"
#include "media/quality.h"
#include "media/title_text.h"

#include <QHash>
#include <algorithm>

namespace {

constexpr int uhdRank = 4;

// These look at the title in upper case.
const Pattern tagsByRank[] = {Pattern(uR"(\bSD\b)"), Pattern(uR"(720|\bHD\b)"),
                              Pattern(u"1080|FHD"), Pattern(u"2160|4K|UHD")};

// Order matters where one tag begins another: HD ?READY stands before HD, or the match in "HD
// READY" would end after its first word.
const Pattern labelTags(uR"(\b(4K|UHD|2160p?|FHD|1080p?|HD ?READY|HD|720p?|SD|480p?|HDR|10bit|)"
                        uR"(HEVC|H ?265|x265|MULTI|VOSTFR?|VOST|VFF?|TRUEFRENCH|FRENCH|VF|VO)\b)",
                        Pattern::IgnoreCase);

QString shownTag(const QString& tag) {
  static const QHash<QString, QString> shown{
      {"UHD", "4K"},        {"2160P", "4K"},    {"2160", "4K"},     {"FHD", "1080p"},
      {"1080", "1080p"},    {"1080P", "1080p"}, {"720", "720p"},    {"720P", "720p"},
      {"HD READY", "HD"},   {"480", "480p"},    {"480P", "480p"},   {"VFF", "VF"},
      {"TRUEFRENCH", "VF"}, {"FRENCH", "VF"},   {"VOST", "VOSTFR"}, {"H 265", "HEVC"},
      {"H265", "HEVC"},     {"X265", "HEVC"}};
  return shown.value(tag, tag);
}

/// "Film" of "FR Film", but all of "FR| Film".
QString withoutBareCodes(const QString& title) {
  const QString plain = TitleText::withPlainSigns(title);
  const QStringView codes = QStringView(plain).first(TitleReading::of(title).start);
  // A sign such as '|' in the leading part keeps the whole title. An empty part also passes, and
  // then nothing is cut.
  const bool areBare = std::ranges::all_of(
      codes, [](QChar c) { return c.isLetterOrNumber() || TitleText::isBlank(c); });
  const QString name = areBare ? plain.sliced(codes.size()).trimmed() : title.trimmed();
  return name.isEmpty() ? u"Source"_qs : name;
}

/// Those of `order` first and in that order; the others behind them, as they stand.
void sortAs(QStringList& texts, const QStringList& order) {
  // A text not in `order` gets the index past its end, so such texts compare equal and the stable
  // sort keeps their order.
  std::ranges::stable_sort(texts, {}, [&](const QString& text) {
    return std::ranges::find(order, text) - order.begin();
  });
}

} // namespace

QString TitleText::qualityOfRank(int rank) {
  // The index is the rank as qRank gives it, so it must lie in 0 to 4; 0 gives an empty text.
  static const QString qualities[] = {{}, u"SD"_qs, u"HD"_qs, u"FHD"_qs, u"4K"_qs};
  return qualities[rank];
}

QStringList TitleText::orderedLanguages(QStringList languages) {
  static const QStringList known{"MULTI", "VF", "VOSTFR", "VO"};
  const bool multi = languages.contains(u"MULTI");
  languages.removeIf([multi](const QString& language) {
    return language.isEmpty() || (multi && (language == u"VF" || language == u"VO"));
  });
  if (languages.size() < 2) return languages;
  // Sorting brings duplicates together for unique, and leaves unknown languages in alphabetical
  // order behind the known ones: VO, VF, VF becomes VF, VO.
  languages.sort();
  languages.erase(std::unique(languages.begin(), languages.end()), languages.end());
  sortAs(languages, known);
  return languages;
}

QString Quality::languageOf(const QString& title) { return TitleReading::of(title).language; }

int Quality::qRank(const QString& title) {
  const QString upper = TitleText::withPlainSigns(title).toUpper();
  // The highest rank is tried first, so "4K HD" gives 4; with no match the loop ends at 0.
  int rank = uhdRank;
  while (rank > 0 && !tagsByRank[rank - 1].test(upper)) --rank;
  return rank;
}

QString Quality::label(const QString& title) {
  static const QStringList order{"4K",    "1080p", "HD",    "720p", "SD",     "480p", "HDR",
                                 "10BIT", "HEVC",  "MULTI", "VF",   "VOSTFR", "VO"};
  QStringList tags;
  const QString plain = TitleText::withPlainSigns(title); // the matches look into it
  for (const Match& tag : labelTags.matches(plain)) tags << shownTag(tag.text().toUpper());
  if (tags.isEmpty()) return withoutBareCodes(title);
  // Duplicates can go only after the renaming: "VFF 2160p UHD" gives VF, 4K, 4K and ends as "4K ·
  // VF".
  tags.removeDuplicates();
  sortAs(tags, order);
  return tags.join(u" · ");
}

std::optional<QList<MediaItem>> Quality::belowUhd(const QList<MediaItem>& versions) {
  const auto rank = [](const MediaItem& version) { return qRank(version.name); };
  QList<MediaItem> below = versions;
  const auto removed = below.removeIf([&](const MediaItem& item) { return rank(item) == uhdRank; });
  // There is no list when nothing was dropped, nor when nothing would be left.
  if (removed == 0 || below.isEmpty()) return std::nullopt;
  std::ranges::stable_sort(below, std::greater(), rank);
  return below;
}
