/*
 * Picks out tracks by type without changing their order, and reads numbers from the engine's
 * textual values.
 */
#include "playback/engine/engine_types.h"

#include <QStringList>
#include <cmath>

bool EngineTrack::isPictureSubtitle() const {
  static const QStringList codecs{"hdmv_pgs_subtitle", "dvb_subtitle", "dvb_teletext",
                                  "dvd_subtitle", "xsub"};
  return type == Type::Subtitle && codecs.contains(codec);
}

QList<EngineTrack> EngineTracks::of(EngineTrack::Type type) const {
  auto tracks = all;
  // `tracks` is a copy, so the stream's own list keeps its other types.
  tracks.removeIf([type](const EngineTrack& track) { return track.type != type; });
  return tracks;
}

QString EngineTracks::selectedId(EngineTrack::Type type) const {
  for (const auto& track : all) {
    if (track.type == type && track.selected) return track.id;
  }
  return u"no"_qs;
}

std::optional<double> numberIn(const QString& reading) {
  bool isNumber = false;
  const double number = reading.toDouble(&isNumber);
  return isNumber && std::isfinite(number) ? std::optional(number) : std::nullopt;
}
