#include "playback/opening/stream_candidates.h"

#include "base/address.h"
#include "base/pattern.h"

namespace {

const Pattern& liveUrl() {
  static const Pattern pattern(uR"(^(.*/live/[^/]+/[^/]+/[^/.]+)\.(ts|m3u8)$)");
  return pattern;
}

const Pattern& vodUrl() {
  static const Pattern pattern(uR"(^(.*/(?:movie|series)/[^/]+/[^/]+/[^/.]+)\.([A-Za-z0-9]+)$)");
  return pattern;
}

} // namespace

QStringList candidatesFor(const QString& address) {
  QStringList candidates{address};
  if (!address.startsWith(u"http")) return candidates;

  const QString url = Address::bare(address);
  const QString headers = address.sliced(url.size());
  if (const auto live = liveUrl().match(url)) {
    candidates << live.text(1) + (live.view(2) == u"ts" ? ".m3u8" : ".ts") + headers;
  } else if (const auto vod = vodUrl().match(url)) {
    for (const auto& container : {u"mkv"_qs, u"mp4"_qs, u"avi"_qs})
      if (container != vod.text(2).toLower())
        candidates << vod.text(1) + u'.' + container + headers;
  }
  return candidates;
}

QString liveFormatOf(const QString& url) { return liveUrl().match(Address::bare(url)).text(2); }
