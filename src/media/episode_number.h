#pragma once

#include "media/episode.h"

#include <optional>

/// An episode's place in its series.
struct EpisodeNumber {
  int season = 0;
  int episode = 0;

  static EpisodeNumber of(const Episode& episode) { return {episode.season, episode.episodeNum}; }
  /// The first "S01 E05" or "Season 1 Episode 5" in a title, in any case and most languages, else
  /// "1x05"; of "S01E05E06" the first episode. A number without its season may be a film's.
  [[nodiscard]] static std::optional<EpisodeNumber> in(const QString& title);
  /// "S1E5"; another form takes the season first.
  QString label(const QString& form = QStringLiteral("S%1E%2")) const {
    return form.arg(season).arg(episode);
  }

  auto operator<=>(const EpisodeNumber&) const = default;
};

/// The same, with where it stands.
struct EpisodeMark {
  EpisodeNumber number;
  qsizetype start = 0;
  qsizetype end = 0;

  [[nodiscard]] static std::optional<EpisodeMark> in(const QString& title);
};
