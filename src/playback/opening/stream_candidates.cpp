/*
 * Derives other addresses for a title from the shape of the one it has. candidatesFor sets aside
 * what follows the bare address, tries the patterns in turn, and puts that part back on each
 * result. liveFormatOf uses the two live patterns to name the form of an address.
 */
#include "playback/opening/stream_candidates.h"

#include "base/address.h"
#include "base/pattern.h"
#include "sources/xtream_service.h"

namespace {

const Pattern& liveUrl() {
  static const Pattern pattern(uR"(^(.*)/live/([^/]+/[^/]+/[^/.]+)\.(ts|m3u8)$)");
  return pattern;
}

/// As playlists have it, and some panels alone.
const Pattern& bareUrl() {
  static const Pattern pattern(uR"(^(.*)/([^/]+/[^/]+/\d+)$)");
  // The last part must be digits alone, so an address with an ending doesn't match.
  return pattern;
}

const Pattern& vodUrl() {
  static const Pattern pattern(uR"(^(.*/(?:movie|series)/[^/]+/[^/]+/[^/.]+)\.([A-Za-z0-9]+)$)");
  return pattern;
}

} // namespace

QStringList candidatesFor(const QString& address) {
  if (!address.startsWith(u"http")) return {address};
  const QString url = Address::bare(address);
  QStringList candidates{url};
  if (const auto live = liveUrl().match(url)) {
    const QString stem = live.text(1) + "/live/" + live.text(2);
    // The bare form must stay at index 2, which is rarestLiveForm: "7.ts" gives "7.ts", "7.m3u8",
    // "7".
    candidates << stem + (live.view(3) == u"ts" ? ".m3u8" : ".ts")
               << live.text(1) + u'/' + live.text(2);
  } else if (const auto bare = bareUrl().match(url);
             bare && XtreamService::livePreferredFormat(bare.text(1)) == XtreamService::bareLive) {
    const QString stem = bare.text(1) + "/live/" + bare.text(2);
    candidates << stem + ".ts" << stem + ".m3u8";
  } else if (const auto vod = vodUrl().match(url)) {
    // Compared in lower case, so "film.MKV" is followed by mp4 and avi, not by mkv again.
    for (const auto& container : {u"mkv"_qs, u"mp4"_qs, u"avi"_qs})
      if (container != vod.text(2).toLower()) candidates << vod.text(1) + u'.' + container;
  }
  for (QString& candidate : candidates) candidate += address.sliced(url.size()); // the headers
  return candidates;
}

QString liveFormatOf(const QString& url) {
  if (const auto live = liveUrl().match(url)) return live.text(3);
  return bareUrl().test(url) ? XtreamService::bareLive.toString() : QString();
}
