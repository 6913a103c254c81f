/*
 * Answers requests below "/trailers/" with a watch page, a DASH manifest or clips read from
 * `clipsFolder`, and returns nothing for other paths. The page names the whole file and the
 * manifest, and the manifest names picture and sound, all by relative addresses, so a client stays
 * below "/trailers/" without a host being written anywhere.
 */
#include "peers/services/video_site.h"

#include <QFile>

extern const char* const clipsFolder;

namespace {

const QByteArray watchPage = R"(<!doctype html><title>Trailer</title>
<video controls>
  <source src="whole.mp4" type="video/mp4">
  <source src="streams.mpd" type="application/dash+xml">
</video>)";

const QByteArray dashManifest = R"(<?xml version="1.0"?>
<MPD xmlns="urn:mpeg:dash:schema:mpd:2011" type="static" mediaPresentationDuration="PT24S"><Period>
  <AdaptationSet mimeType="video/mp4">
    <Representation id="picture" codecs="avc1.42c01e" width="640" height="360" bandwidth="200000">
      <BaseURL>picture.mp4</BaseURL>
    </Representation>
  </AdaptationSet>
  <AdaptationSet mimeType="audio/mp4">
    <Representation id="sound" codecs="mp4a.40.2" bandwidth="24000">
      <BaseURL>sound.m4a</BaseURL>
    </Representation>
  </AdaptationSet>
</Period></MPD>)";

ServedReply trailerFile(const ServedRequest& request, const QString& name) {
  // Checked before the disk is touched, so a bare request gets 403 even when the clip can't be
  // opened, which gives 500.
  if (request.header("Referer").isEmpty()) return ServedReply::empty(403);
  QFile file(QString::fromUtf8(clipsFolder) + "/" + name);
  if (!file.open(QFile::ReadOnly)) return ServedReply::empty(500);
  return ServedReply::ranged(request, "video/mp4", file.readAll());
}

} // namespace

std::optional<ServedReply> VideoSite::answer(const ServedRequest& request, HttpCall&) {
  const QString path = request.path();
  if (!path.startsWith("/trailers/")) return std::nullopt;
  // Sections 0 and 1 are the empty text before the first slash and "trailers". A deeper path keeps
  // its slashes: "/trailers/a/b" gives "a/b", which ends in 404.
  const QString name = path.section(u'/', 2);
  if (name == u"watch" && !request.query("v").contains("missing"))
    return ServedReply::of("text/html", watchPage);
  if (name == u"streams.mpd") return ServedReply::of("application/dash+xml", dashManifest);
  if (name == u"whole.mp4") return trailerFile(request, "episode.mp4");
  if (name == u"picture.mp4" || name == u"sound.m4a")
    return trailerFile(request, "trailer-" + name);
  return ServedReply::empty(404);
}
