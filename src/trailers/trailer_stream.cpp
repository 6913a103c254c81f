/*
 * Picks a few playable streams from a list of formats. One pass collects the videos and the best
 * separate sound, then the videos are sorted by worth and filtered. Up to two streams with sound
 * of their own and two that need the separate one are kept, so there is something else to try if
 * one kind fails.
 */
#include "trailers/trailer_stream.h"

#include "base/address.h"

namespace {

constexpr int tallest = 1080;
constexpr qsizetype mostOfASort = 2;

QString textOf(const Json& format, const char* member) {
  return json::text(json::at(format, member));
}

// A codec that isn't named may be there; only "none" rules it out.
bool hasVideo(const Json& format) { return textOf(format, "vcodec") != u"none"; }
bool hasAudio(const Json& format) { return textOf(format, "acodec") != u"none"; }
// A format in fragments has no single file behind its address.
bool isFile(const Json& format) {
  return textOf(format, "protocol").startsWith(u"http") && !format.contains("fragments");
}
bool isPlaylist(const Json& format) { return textOf(format, "protocol").startsWith(u"m3u8"); }

TrailerFile fileOf(const Json& format) {
  TrailerFile file{.url = textOf(format, "url"),
                   .length = json::integer(json::at(format, "filesize")).value_or(0)};
  for (const auto& [name, value] : json::object(json::at(format, "http_headers")).items())
    file.headers.emplaceBack(QByteArray::fromStdString(name), json::text(value).toUtf8());
  return file;
}

/// Tall ones first, but none above full HD while there are others; H.264 plays everywhere.
auto worthOf(const Json& format) {
  const int height = int(json::integer(json::at(format, "height")).value_or(0));
  // Heights above 1080 turn negative: 1080 comes before 720, and both before 1440 (-1440), which
  // still beats 2160 (-2160). The codec decides only between equal heights.
  return std::tuple(height <= tallest ? height : -height,
                    textOf(format, "vcodec").startsWith(u"avc"));
}

} // namespace

TrailerStreams TrailerStream::fromFormats(const Json& formats) {
  std::vector<Json> videos;
  std::optional<TrailerFile> sound;
  for (const Json& format : json::array(formats)) { // the worst come first
    if (!Address::isHttp(textOf(format, "url"))) continue;
    if (hasVideo(format))
      videos.insert(videos.begin(), format);
    else if (hasAudio(format) && isFile(format))
      sound = fileOf(format);
  }
  std::ranges::stable_sort(videos, std::greater(), worthOf);

  TrailerStreams streams;
  qsizetype whole = 0, split = 0;
  for (const Json& format : videos) {
    const bool isWhole = hasAudio(format);
    const bool plays = isWhole ? isFile(format) || isPlaylist(format) : isFile(format) && sound;
    // Only playable formats are counted, as the left side of the condition skips the counter for
    // others.
    if (!plays || (isWhole ? whole : split)++ >= mostOfASort) continue;
    streams.append({.video = fileOf(format),
                    .audio = isWhole ? std::nullopt : sound,
                    .height = std::abs(std::get<0>(worthOf(format)))});
  }
  return streams;
}
