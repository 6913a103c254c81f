/*
 * Describes a stream to a receiver as the JSON of a LOAD. The address is rewritten first, and the
 * content and stream types are then read off the new ending, so that the three agree.
 */
#include "casting/cast_media.h"

#include "base/address.h"
#include "base/pattern.h"

namespace {

struct CastMediaType {
  const char* ending;
  const char* content;
  const char* stream;
};

// The query is cut off and case ignored, so "/1.MKV?x=.ts" is Matroska. An unknown or absent
// ending counts as a buffered MP4.
CastMediaType mediaTypeOf(const QString& address) {
  static constexpr CastMediaType types[]{{".m3u8", "application/x-mpegurl", "LIVE"},
                                         {".mpd", "application/dash+xml", "LIVE"},
                                         {".ts", "video/mp2t", "LIVE"},
                                         {".mkv", "video/x-matroska", "BUFFERED"},
                                         {".avi", "video/x-msvideo", "BUFFERED"},
                                         {".webm", "video/webm", "BUFFERED"}};
  const QString path = address.section(u'?', 0, 0).toLower();
  for (const CastMediaType& type : types)
    if (path.endsWith(QLatin1String(type.ending))) return type;
  return {"", "video/mp4", "BUFFERED"};
}

} // namespace

Json CastMedia::toJson() const {
  // Needs /live/, two more parts and a name without a dot: "/live/u/p/1.ts" becomes
  // "/live/u/p/1.m3u8", while "/1.ts" stays as it is.
  static const Pattern panelChannel(uR"(^(.*/live/[^/]+/[^/]+/[^/.]+)\.ts$)");
  // A Chromecast sends no headers of ours.
  const QString content = panelChannel.replaced(Address::bare(address), u"$1.m3u8");
  const CastMediaType type = mediaTypeOf(content);
  Json metadata{{"type", 0}, {"metadataType", 0}, {"title", title}};
  if (!cover.isEmpty()) metadata["images"].push_back(Json{{"url", cover}});
  return {{"contentId", content},
          {"contentType", type.content},
          {"streamType", type.stream},
          {"metadata", metadata}};
}
