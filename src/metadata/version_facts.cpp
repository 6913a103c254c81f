/*
 * Works out the quality, language, size and film id of each version of a film, then uses them to
 * choose among the versions. Facts come from the version's name and from the provider's stream
 * description; either may be silent, and zero or empty stands for unknown. `FilmVersions` drops
 * versions of another film, folds those with equal keys into one and sorts the rest. The same key
 * later leads from a version that was folded away to the one shown in its place, so that hiding
 * and finding must keep using one key.
 */
#include "metadata/version_facts.h"

#include "base/address.h"
#include "base/pattern.h"
#include "media/quality.h"
#include "sources/stalker_rows.h"
#include "ui/texts/format.h"
#include "ui/texts/i18n.h"

#include <QUrl>

namespace {

// Reads through text, so a number written as a string is understood too; what isn't a whole number
// gives 0.
int digitsAt(const Json& object, const char* key) {
  return json::text(json::at(object, key)).toInt();
}

// A language missing from the table gives an empty label, which leaves the word to the version's
// name.
QString audioLabelOf(const Json& info) {
  static const QHash<QString, QString> labels{
      {"fre", "VF"}, {"fra", "VF"},     {"fr", "VF"},  {"french", "VF"}, {"eng", "VO"},
      {"en", "VO"},  {"english", "VO"}, {"tur", "TR"}, {"ara", "AR"},    {"spa", "ES"},
      {"ger", "DE"}, {"deu", "DE"},     {"ita", "IT"}, {"por", "PT"},    {"hin", "HI"},
      {"jpn", "JA"}, {"kor", "KO"},     {"rus", "RU"}, {"dut", "NL"},    {"nld", "NL"}};
  const Json& tags = json::at(json::at(info, "audio"), "tags");
  return labels.value(json::text(json::at(tags, "language")).toLower());
}

QString languageOf(const QString& name, const Json& info) {
  const QString named = Quality::languageOf(name);
  const QString heard = audioLabelOf(info);
  // One audio tag can't tell of several tracks or of subtitles, so MULTI and VOSTFR in the name
  // win. Otherwise the stream wins: a name that says VF with audio tagged "eng" gives VO.
  return named == u"MULTI" || named == u"VOSTFR" || heard.isEmpty() ? named : heard;
}

qint64 sizeOf(const Json& info) {
  // The bitrate is in kilobits per second: 8000 makes 1,000,000 bytes per second, and over 7200
  // seconds 7.2 billion bytes. Widening to 64 bits comes first, as the multiplication by 1000
  // could overflow an int.
  const qint64 bytesPerSecond = qint64(digitsAt(info, "bitrate")) * 1000 / 8;
  const qint64 seconds = digitsAt(info, "duration_secs");
  qint64 size = 0;
  // A missing factor or an overflowing product gives 0, meaning unknown.
  return bytesPerSecond > 0 && seconds > 0 && !qMulOverflow(bytesPerSecond, seconds, &size) ? size
                                                                                            : 0;
}

QString joined(QStringList parts) {
  parts.removeAll(QString());
  return parts.join(u" · ");
}

std::optional<MediaItem> firstOf(const QList<MediaItem>& versions, const auto& fits) {
  const auto found = std::ranges::find_if(versions, fits);
  return found == versions.cend() ? std::nullopt : std::optional(*found);
}

} // namespace

VersionFacts VersionFacts::of(const MediaItem& version, const Json& info) {
  static const Pattern hevc(uR"(\b(HEVC|H ?265|X265)\b)", Pattern::IgnoreCase);
  static const Pattern dolby(uR"(\b(DOLBY ?VISION|DV)\b)", Pattern::IgnoreCase);
  // "HDR10+" must be tried first: a word boundary lies between "0" and "+", so "HDR10" would match
  // there and lose the plus.
  static const Pattern hdr(uR"(\b(HDR10\+|HDR10\b|HDR\b))", Pattern::IgnoreCase);
  static const Pattern digits(uR"(^\d+$)");

  const QString name = version.rawName();
  const Json& video = json::at(info, "video");
  const QString codec = json::text(json::at(video, "codec_name")).toLower();
  const QString id = json::text(json::at(info, "tmdb_id")).trimmed();
  return {.height = digitsAt(video, "height"),
          .width = digitsAt(video, "width"),
          .range = dolby.test(name) ? u"Dolby Vision"_qs : hdr.match(name).text().toUpper(),
          .codec = hevc.test(name) || codec == u"hevc" || codec == u"h265" ? u"HEVC"_qs : QString(),
          .lang = languageOf(name, info),
          .sizeBytes = sizeOf(info),
          .tmdbId = digits.test(id) && id != u"0" ? id : QString()};
}

// Either dimension is enough, since wide films lose height: 1920 by 800 still ranks 3 through its
// width. The name is asked only when the stream gives neither.
int VersionFacts::rankFor(const QString& name) const {
  if (height <= 0 && width <= 0) return Quality::qRank(name);
  if (width >= 3000 || height >= 1600) return 4;
  if (width >= 1700 || height >= 1000) return 3;
  return width >= 1200 || height >= 700 ? 2 : 1;
}

QString VersionFacts::look(const QString& name) const {
  static const QStringList qualities{{}, "SD", "720p", "1080p", "4K"};
  // The rank is used as an index, so it must stay within 0 to 4. The range takes the place of the
  // codec when both are known.
  return joined({qualities[rankFor(name)], range.isEmpty() ? codec : range});
}

QString VersionFacts::label(const QString& name) const { return joined({look(name), detail()}); }

QString VersionFacts::headline(const QString& name, int index) const {
  const QString line = look(name);
  // `index` counts from zero, so 2 gives "Version 3".
  return line.isEmpty() ? I18n::l("Version %1", "Version %1").arg(index + 1) : line;
}

QString VersionFacts::detail() const {
  // Counts in units of 2^30 bytes: 7.2 billion bytes make about 6.7. From 10 upwards the decimal
  // is dropped.
  const double gigabytes = double(sizeBytes) / (1 << 30);
  const QString number = Format::decimal(gigabytes, gigabytes >= 10 ? 0 : 1);
  return joined({lang, sizeBytes > 0 ? I18n::l("%1 Go", "%1 GB").arg(number) : QString()});
}

QString FilmVersions::filmTmdbId() const {
  QHash<QString, int> counts;
  for (const MediaItem& version : all) ++counts[facts.value(version.id).tmdbId];
  // Versions without an id have no vote. Removing the empty key also keeps an empty `givenTmdbId`
  // from matching below.
  counts.remove({});
  // The given id wins as soon as one version bears it, even against a majority.
  if (counts.contains(givenTmdbId)) return givenTmdbId;
  if (counts.isEmpty()) return {};
  // Collects every id that reaches the highest count: 11, 11 and 12 give 11, but 11 and 12 alone
  // are a tie and give nothing.
  const QStringList commonest = counts.keys(*std::max_element(counts.cbegin(), counts.cend()));
  return commonest.size() == 1 ? commonest.first() : QString();
}

bool FilmVersions::isOtherFilm(const MediaItem& version) const {
  const QString film = filmTmdbId();
  const QString own = facts.value(version.id).tmdbId;
  // A version is excluded only on evidence: both ids must be known and differ.
  return !film.isEmpty() && !own.isEmpty() && own != film;
}

QString FilmVersions::labelOf(const MediaItem& version) {
  // A portal names the files of a film for those who choose among them.
  return StalkerRows::filmIdOf(version.id) == version.id ? Quality::label(version.name)
                                                         : version.name;
}

/// The same for versions that look the same: sizes count in steps of 64 MiB.
QString FilmVersions::versionKey(const MediaItem& version) const {
  const QString name = version.rawName();
  if (facts.isEmpty()) return labelOf(version) + u'|' + Quality::languageOf(name);
  const VersionFacts known = facts.value(version.id);
  // `sizeBytes >> 26` divides by 64 MiB, so 70 and 100 MiB both give 1. Without a size the name
  // joins the key, so that versions of which little is known aren't taken for the same.
  return QStringList{known.headline(name), known.lang, QString::number(known.sizeBytes >> 26),
                     known.sizeBytes == 0 ? name : QString()}
      .join(u'|');
}

QList<MediaItem> FilmVersions::ranked() const {
  QList<MediaItem> kept;
  QSet<QString> met;
  for (const MediaItem& version : all) {
    const QString key = versionKey(version);
    // Another film is dropped before its key is noted, so it can't hide a version of this film. Of
    // equal keys, the first in `all` is kept.
    if (isOtherFilm(version) || met.contains(key)) continue;
    met << key;
    kept << version;
  }
  if (facts.isEmpty()) return kept;
  // The rank weighs ten and the extras at most three, so resolution decides first: 1080p with a
  // range and HEVC scores 32, plain 1080p 31, plain 4K 41. The sort is stable, so ties keep the
  // provider's order.
  std::ranges::stable_sort(kept, std::greater(), [this](const MediaItem& version) {
    const VersionFacts known = facts.value(version.id);
    return known.rankFor(version.rawName()) * 10 + (known.range.isEmpty() ? 0 : 2) +
           (known.codec.isEmpty() ? 1 : 0);
  });
  return kept;
}

std::optional<MediaItem> FilmVersions::shownVersionFor(const QString& id,
                                                       const QList<MediaItem>& shown) const {
  const auto hasId = [&id](const MediaItem& version) { return version.id == id; };
  if (const auto itself = firstOf(shown, hasId)) return itself;
  // The search runs from the end, so if an id occurs twice, its last entry counts.
  const auto hidden = std::find_if(all.crbegin(), all.crend(), hasId);
  if (hidden == all.crend() || isOtherFilm(*hidden)) return std::nullopt;

  const QString look = versionKey(*hidden);
  return firstOf(shown, [&](const MediaItem& version) { return versionKey(version) == look; });
}

std::optional<MediaItem> FilmVersions::resumedVersion(const WatchEntry& entry,
                                                      const QList<MediaItem>& shown) const {
  if (const auto standIn = shownVersionFor(entry.versionId, shown)) return standIn;
  const QString file = QUrl(Address::bare(entry.url)).fileName();
  for (const MediaItem& version : all) {
    // The dot ends the id: "123.mkv" belongs to 123, not to 12.
    if (!file.startsWith(version.id + u'.')) continue;
    if (const auto standIn = shownVersionFor(version.id, shown)) return standIn;
  }
  return shownVersionFor(entry.id, shown);
}
