#include "details/film/version_wishes.h"

#include "base/pattern.h"
#include "media/quality.h"
#include "store/store.h"

namespace {

bool isOriginal(const MediaItem& version) {
  static const Pattern original(uR"(VOST|\bVO\b)", Pattern::IgnoreCase);
  return original.test(Quality::label(version.name));
}

/// Keeps the versions that pass, unless none does.
void narrow(QList<MediaItem>& versions, const auto& passes) {
  if (std::ranges::any_of(versions, passes)) versions.removeIf(std::not_fn(passes));
}

} // namespace

int nameRank(const MediaItem& version) {
  // A card's own name has lost its tags.
  return std::max(1, Quality::qRank(version.displayTitle()));
}

VersionWishes VersionWishes::current() {
  Store& store = Store::get();
  return {.maxQuality = store.settings().get(setting::maxQuality),
          .language = store.settings().get(setting::prefLang),
          .avoidsUhd = store.playbackNotes().uhdFailedRecently()};
}

VersionWishes::Preferred VersionWishes::preferred(QList<MediaItem> versions) const {
  const QString usual = Quality::languageOf(versions.first().rawName());
  if (maxQuality != u"auto") {
    const int cap = maxQuality == u"1080" ? 3 : maxQuality == u"720" ? 2 : 1;
    narrow(versions, [cap](const MediaItem& version) { return nameRank(version) <= cap; });
  }
  const auto belowUhd = avoidsUhd ? Quality::belowUhd(versions) : std::nullopt;
  if (belowUhd) versions = *belowUhd;
  narrow(versions, [&](const MediaItem& version) {
    if (language != u"any") return isOriginal(version) == (language == u"vo");
    // A sharper picture is no reason for another language.
    const QString spoken = Quality::languageOf(version.rawName());
    return spoken == usual || spoken == u"MULTI";
  });
  return {std::ranges::max(versions, {}, nameRank), belowUhd.has_value()};
}
