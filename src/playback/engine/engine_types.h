#pragma once

#include "base/waiting.h"
#include "playback/recovery/stream_judge.h"
#include "sources/lines/line_claim.h"
#include "sources/provider_link.h"

#include <QList>
#include <QString>

#include <functional>
#include <optional>

/// One video, audio or subtitle track of the open stream.
struct EngineTrack {
  enum class Type { Video, Audio, Subtitle };

  Type type = Type::Video;
  QString id; ///< What `EnginePlayer::selectTrack` takes: "1", "2" …, counted per type.
  QString language;
  QString title;
  QString codec;
  int channels = 0;
  bool selected = false;
  bool isDefault = false;
  bool forced = false;
  bool visualImpaired = false;

  /// Subtitles made of pictures have no text that the interface could draw.
  bool isPictureSubtitle() const;

  bool operator==(const EngineTrack&) const = default;
};

/// All tracks of a stream, in the engine's order.
struct EngineTracks {
  QList<EngineTrack> all;

  QList<EngineTrack> of(EngineTrack::Type type) const;
  /// The id of the selected track of that type, or "no".
  QString selectedId(EngineTrack::Type type) const;

  bool operator==(const EngineTracks&) const = default;
};

/// One line of the engine's log. The text may hold an address with its credentials.
struct EngineLogLine {
  QString prefix;
  QString level;
  QString text;

  bool isError() const { return level == u"error" || level == u"fatal"; }
};

/// What to open, and how.
struct EngineStream {
  ProviderLink url;                           ///< Taken once the line is free.
  std::optional<double> start = std::nullopt; ///< Seconds; none opens at the beginning.
  /// The second of its title with which the stream begins. All times are the title's.
  double begin = 0;
  /// So many of its first bytes are read, but not played.
  qint64 skippedBytes = 0;
  /// A list that still grows plays from its latest pieces on. Else it begins with its first.
  bool isLive = true;
  bool play = true;
  /// How long the title lasts, as far as that is known: a clip in its place is shorter.
  double knownSeconds = 0;
  /// The line that it needs: the provider's, also where `url` is the relay's. Without one, a
  /// viewer's line of the account that the address belongs to.
  std::optional<LineClaim> line = std::nullopt;
  /// Played in place of `url`, on no line. Only ever a path that the program made.
  QString localFile = {};
  /// Asked whenever the provider has cut the stream: after which pause it is taken up again. None
  /// leaves it to whoever has the line now. Without the function it is never taken up.
  std::function<QCoro::Task<std::optional<Millis>>(StreamReport cut)> takeUp = {};
  /// Awaited before the engine connects again from that byte on. Nothing of the stream is connected
  /// meanwhile, so whoever asks the provider then takes nobody's line.
  std::function<QCoro::Task<>(qint64 from)> beforeAgain = {};
};

/// What differs between the engines of the full player and of a preview.
struct EngineOptions {
  qint64 cacheBytes = 32LL << 20; ///< Ahead of and behind the position, each.
  QString logLevel = QStringLiteral("warn");
};

/// The finite number that a property's text holds.
std::optional<double> numberIn(const QString& reading);
