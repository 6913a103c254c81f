#pragma once

#include "playback/state/playback_state.h"

/// The figures that the viewer can ask for: three lines over the picture, refreshed every 2 s, and
/// the rows of the technical panel.
class PlaybackStats {
public:
  struct Row {
    QString label;
    QString value;
  };

  /// `changed`: `isShown` or `lines` read differently now.
  PlaybackStats(const PlaybackState& state, std::function<void()> changed);

  void toggle();
  bool isShown() const { return _shown; }
  QStringList lines() const { return _lines; }
  /// While playback is hidden; `resume` goes on if the lines are shown.
  void pause() { _timer.stop(); }
  void resume();

  /// Safe to await while the playback goes away.
  QCoro::Task<QList<Row>> technicalRows() const;

  // Each gives "—" for a value that is missing or makes no sense.
  /// "45 s", "2 min 5 s", "1 h 05 min"
  static QString lead(std::optional<double> seconds);
  /// "9.6 Mb/s"
  static QString rate(std::optional<double> bytesPerSecond);
  static QString bitrate(std::optional<double> bitsPerSecond);

private:
  QCoro::Task<> poll();

  const PlaybackState& _state;
  const std::function<void()> _changed;
  bool _shown = false;
  QStringList _lines;
  Timer _timer;
};
