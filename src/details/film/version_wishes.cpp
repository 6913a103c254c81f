/*
 * Chooses one version of a film by the household's settings and by whether 4K failed lately.
 * `current` gathers the wishes from the store, and `preferred` applies them in turn: quality cap,
 * avoidance of 4K, then language. Each step narrows what the step before has left, and the first
 * version still in the list wins.
 */
#include "details/film/version_wishes.h"

#include "base/pattern.h"
#include "media/quality.h"
#include "store/store.h"

namespace {

QString languageOfVersion(const MediaItem& version) {
  return Quality::languageOf(version.rawName());
}

bool isOriginal(const MediaItem& version) {
  return QStringList{"VO", "VOSTFR"}.contains(languageOfVersion(version));
}

bool isInFrench(const MediaItem& version) {
  return QStringList{"VF", "MULTI"}.contains(languageOfVersion(version));
}

/// Keeps the versions that pass, unless none does; tells whether any did.
bool narrow(QList<MediaItem>& versions, const auto& passes) {
  // Checked before removing, so the list never becomes empty and `preferred` can take its first
  // entry.
  if (std::ranges::none_of(versions, passes)) return false;
  versions.removeIf(std::not_fn(passes));
  return true;
}

} // namespace

int nameRank(const MediaItem& version) {
  static const Pattern uhd(u"4K|UHD|2160", Pattern::IgnoreCase);
  static const Pattern fullHd(u"FHD|1080", Pattern::IgnoreCase);
  // The word boundaries keep the "HD" inside "FHD" or "UHD" from counting as plain HD.
  static const Pattern hd(uR"(720|\bHD\b)", Pattern::IgnoreCase);
  const QString name = version.displayTitle(); // a card's own name has lost its tags
  // The highest quality is tested first, so a name with both "4K" and "1080" ranks 4.
  return uhd.test(name) ? 4 : fullHd.test(name) ? 3 : hd.test(name) ? 2 : 1;
}

VersionWishes VersionWishes::current() {
  Store& store = Store::get();
  return {.maxQuality = store.settings().get(setting::maxQuality),
          .language = store.settings().get(setting::prefLang),
          .avoidsUhd = store.playbackNotes().uhdFailedRecently()};
}

VersionWishes::Preferred VersionWishes::preferred(QList<MediaItem> versions) const {
  if (maxQuality != u"auto") {
    // With "720" the cap is 2, which drops versions of rank 3 and 4. If all are above the cap, the
    // list keeps its members and its order.
    const int cap = maxQuality == u"1080" ? 3 : maxQuality == u"720" ? 2 : 1;
    if (narrow(versions, [cap](const MediaItem& version) { return nameRank(version) <= cap; }))
      std::ranges::stable_sort(versions, std::greater(), nameRank);
  }
  const auto belowUhd = avoidsUhd ? Quality::belowUhd(versions) : std::nullopt;
  if (belowUhd) versions = *belowUhd;
  // Any wish but "vo" and "any" looks for French first, and failing that for versions not marked
  // as original, which includes those without a language tag.
  if (language == u"vo")
    narrow(versions, isOriginal);
  else if (language != u"any" && !narrow(versions, isInFrench))
    narrow(versions, std::not_fn(isOriginal));
  return {versions.first(), belowUhd.has_value()};
}
