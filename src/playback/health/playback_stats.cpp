/*
 * Reads figures from the engine and turns them into text, in two independent ways. For the lines
 * over the picture, `resume` starts a timer, and `poll` reads a few values, rebuilds `_lines` and
 * calls `_changed`. For the technical panel, `technicalRows` reads a longer list once and `rowsOf`
 * labels it. Both share `rate` and `lead`, so the same figure looks the same in either place.
 */
#include "playback/health/playback_stats.h"

#include "ui/texts/i18n.h"

#include "ui/texts/format.h"
#include <cmath>

namespace {

const auto dash = u"—"_qs;

// Zero passes: an empty reserve or a stalled download is a real figure. Missing, negative,
// infinite and NaN values don't.
bool makesSense(std::optional<double> value) {
  return value && std::isfinite(*value) && *value >= 0;
}

QString orDash(const QString& text) { return text.isEmpty() ? dash : text; }

// An empty reading counts as software too, so nothing is called hardware until the engine names a
// decoder.
bool isSoftware(const QString& hwdec) { return hwdec.isEmpty() || hwdec == u"no"; }

// A kilobit is 1000 bits here: 4512300 becomes "4512 kb/s".
QString kilobits(const QString& reading) {
  const auto bits = numberIn(reading);
  return bits ? u"%1 kb/s"_qs.arg(qRound(*bits / 1000)) : dash;
}

// Text that isn't a number is shown as it came; only an empty reading becomes a dash.
QString twoDecimals(const QString& reading) {
  const auto number = numberIn(reading);
  return number ? Format::decimal(*number, 2) : orDash(reading);
}

QString firstOf(const EngineReadings& read, const QString& name, const QString& otherwise) {
  return read[name].isEmpty() ? read[otherwise] : read[name];
}

// Width and height each fall back on their own. The result is empty while either is unknown, and
// `rowsOf` then leaves the row out.
QString resolutionOf(const EngineReadings& read) {
  const auto width = firstOf(read, "video-params/dw", "width");
  const auto height = firstOf(read, "video-params/dh", "height");
  if (width.isEmpty() || height.isEmpty()) return {};
  // One sign is enough, since the engine may not give all three. A missing peak reads as 0 and
  // doesn't count.
  const bool hdr = read["video-params/sig-peak"].toDouble() > 1 ||
                   read["video-params/gamma"].contains(u"pq", Qt::CaseInsensitive) ||
                   read["video-params/primaries"].contains(u"2020");
  return u"%1 × %2%3"_qs.arg(width, height, hdr ? u"  · HDR"_qs : QString());
}

QList<PlaybackStats::Row> rowsOf(const PlayRequest& request, const EngineReadings& read) {
  const auto hwdec = read["hwdec-current"];
  const auto aspect = read["video-params/aspect"];
  const auto sampleRate = read["audio-params/samplerate"];
  // The value decides whether a row can vanish: one made with a dash stays when the reading is
  // missing, one left empty is removed below. So the title always has its row, while read-ahead
  // has none on a live channel.
  QList<PlaybackStats::Row> rows{
      {I18n::l("Titre", "Title"), orDash(request.title)},
      {I18n::l("Débit reçu", "Incoming rate"), PlaybackStats::rate(numberIn(read["cache-speed"]))},
      {I18n::l("Avance en réserve", "Buffered ahead"),
       PlaybackStats::lead(numberIn(read["demuxer-cache-duration"]))},
      {I18n::l("Lecture en avance", "Read-ahead"), request.isLive() ? QString()
                                                   : read["cache-on-disk"] == u"yes"
                                                       ? I18n::l("Sur le stockage", "On storage")
                                                       : I18n::l("En mémoire", "In memory")},
      {I18n::l("Résolution", "Resolution"), resolutionOf(read)},
      {I18n::l("Format", "Format"), aspect.isEmpty() ? QString() : twoDecimals(aspect)},
      {I18n::l("Codec vidéo", "Video codec"), orDash(read["video-codec"])},
      {I18n::l("Images/s", "Frames/s"), twoDecimals(read["estimated-vf-fps"])},
      {I18n::l("Débit vidéo", "Video bitrate"), kilobits(read["video-bitrate"])},
      {I18n::l("Format pixel", "Pixel format"), read["video-params/pixelformat"]},
      {I18n::l("Décodage", "Decoding"),
       isSoftware(hwdec) ? I18n::l("Logiciel", "Software")
                         : u"%1 (%2)"_qs.arg(I18n::l("Matériel", "Hardware"), hwdec)},
      {I18n::l("Codec audio", "Audio codec"), orDash(read["audio-codec"])},
      {I18n::l("Débit audio", "Audio bitrate"), kilobits(read["audio-bitrate"])},
      {I18n::l("Échantillonnage", "Sample rate"),
       sampleRate.isEmpty() ? QString() : u"%1 Hz"_qs.arg(sampleRate)},
      {I18n::l("Canaux", "Audio channels"),
       firstOf(read, "audio-params/channels", "audio-params/channel-count")},
      {I18n::l("Conteneur", "Container"),
       orDash(request.item ? request.item->ext.toUpper() : QString())},
  };
  rows.removeIf([](const PlaybackStats::Row& row) { return row.value.isEmpty(); });
  return rows;
}

} // namespace

PlaybackStats::PlaybackStats(const PlaybackState& state, std::function<void()> changed)
    : _state(state), _changed(std::move(changed)) {}

void PlaybackStats::toggle() {
  _shown = !_shown;
  // Figures from the last time would otherwise show until the first poll answers.
  _lines.clear();
  // `resume` returns at once when the lines have just been hidden, so the timer has to be stopped
  // before it.
  pause();
  resume();
  _changed();
}

void PlaybackStats::resume() {
  if (!_shown) return;
  _timer.every(2s, [this] { detach(poll()); });
  // Polls right away too, so the lines don't stay empty for the first 2 s.
  detach(poll());
}

QCoro::Task<> PlaybackStats::poll() {
  if (!_state.accepted || !_state.opened) co_return;
  const auto wanted = _state.attempt.now();
  const auto read =
      co_await _state.engine->readAll({"cache-speed", "demuxer-cache-duration", "video-bitrate",
                                       "hwdec-current", "frame-drop-count"});
  // The viewer may have hidden the lines during the read, or another attempt may have begun;
  // writing now would bring back lines that `toggle` has cleared.
  if (!wanted() || !_shown) co_return;

  const QSize size = _state.engine->videoSize();
  const auto hwdec = read["hwdec-current"];
  // The engine has no picture size yet when the width is below 1.
  QStringList picture{size.width() < 1 ? dash : u"%1×%2"_qs.arg(size.width()).arg(size.height()),
                      isSoftware(hwdec) ? I18n::l("logiciel", "software") : hwdec};
  // A missing count reads as 0, so the part is left out both then and when nothing was lost. With
  // 12 drops, the English line may read "1920×1080 · software · dropped 12".
  if (const int drops = read["frame-drop-count"].toInt())
    picture << u"%1 %2"_qs.arg(I18n::l("images perdues", "dropped")).arg(drops);
  _lines = {
      u"%1 %2 · %3 %4"_qs.arg(I18n::l("Reçu", "In"), rate(numberIn(read["cache-speed"])),
                              I18n::l("vidéo", "video"), bitrate(numberIn(read["video-bitrate"]))),
      u"%1 %2"_qs.arg(I18n::l("Avance", "Ahead"), lead(numberIn(read["demuxer-cache-duration"]))),
      picture.join(u" · "),
  };
  _changed();
}

QCoro::Task<QList<PlaybackStats::Row>> PlaybackStats::technicalRows() const {
  static const QStringList names{"cache-speed",
                                 "demuxer-cache-duration",
                                 "cache-on-disk",
                                 "width",
                                 "height",
                                 "video-params/dw",
                                 "video-params/dh",
                                 "video-params/sig-peak",
                                 "video-params/gamma",
                                 "video-params/aspect",
                                 "video-params/primaries",
                                 "video-params/pixelformat",
                                 "video-codec",
                                 "estimated-vf-fps",
                                 "video-bitrate",
                                 "hwdec-current",
                                 "audio-codec",
                                 "audio-bitrate",
                                 "audio-params/channels",
                                 "audio-params/samplerate",
                                 "audio-params/channel-count"};
  // Copied before the wait, and `names` is static: after the engine answers, nothing here touches
  // `this` or `_state`, which may be gone by then.
  const PlayRequest request = _state.request;
  co_return rowsOf(request, co_await _state.engine->readAll(names));
}

QString PlaybackStats::lead(std::optional<double> seconds) {
  // The cap keeps the conversion within the range of `int`, where a larger double would be
  // undefined.
  return makesSense(seconds) ? Format::span(int(std::min(*seconds, 1e9))) : dash;
}

QString PlaybackStats::rate(std::optional<double> bytesPerSecond) {
  if (!makesSense(bytesPerSecond)) return dash;
  // 1200000 bytes per second are 9.6 Mb/s, shown with one decimal; 1500000 are 12 Mb/s, shown with
  // none.
  const double megabits = *bytesPerSecond * 8 / 1e6;
  return u"%1 Mb/s"_qs.arg(Format::decimal(megabits, megabits < 10 ? 1 : 0));
}

QString PlaybackStats::bitrate(std::optional<double> bitsPerSecond) {
  // Goes through bytes only so that `rate` can check and format it: 5000000 bits become 625000
  // bytes and come out as 5 Mb/s again.
  return bitsPerSecond ? rate(*bitsPerSecond / 8) : dash;
}
