#pragma once

#include "base/waiting.h"
#include "playback/engine/engine_types.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

class Playback;

/// Which audio and subtitle track play. At each open, once: what the viewer chose in another
/// episode of the series, else the preferred language. What the viewer then chooses by hand stays,
/// also when the stream has to be opened again.
class TrackChoice : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Part of a PlayerSession")
  /// The title has a track with audio description.
  Q_PROPERTY(bool describable READ isDescribable NOTIFY tracksChanged)
  /// Such a track is playing.
  Q_PROPERTY(bool described READ isDescribed NOTIFY tracksChanged)
  Q_PROPERTY(bool subtitled READ isSubtitled NOTIFY tracksChanged)
  /// "+0.3s"
  Q_PROPERTY(QString subtitleDelay READ subtitleDelay NOTIFY delayChanged)

public:
  using Type = EngineTrack::Type;

  struct SubtitleFile {
    QString path; ///< only ever one that the program made
    QString title;
    QString language;
  };

  explicit TrackChoice(Playback& playback);

  const EngineTracks& tracks() const { return _tracks; }
  /// By hand; an episode's series remembers it. The ids "auto" and "no" are welcome.
  void choose(const EngineTrack& track);

  /// Adds the file as a track and shows it; the series doesn't remember that. False when the engine
  /// can't read it.
  Pending<bool> addSubtitles(const SubtitleFile& file);

  bool isDescribable() const;
  bool isDescribed() const;
  Q_INVOKABLE void toggleAudioDescription();

  bool isSubtitled() const { return _tracks.selectedId(Type::Subtitle) != u"no"; }
  QString subtitleDelay() const;
  /// In tenths of a second.
  Q_INVOKABLE void stepSubtitleDelay(int steps);
  Q_INVOKABLE void resetSubtitleDelay() { setSubtitleDelay(0); }

signals:
  void tracksChanged();
  void delayChanged();

private:
  /// Of one type of track.
  struct Decision {
    std::optional<EngineTrack> kept; ///< the viewer's own choice, or the preferred description
    bool made = false;               ///< for the current open
  };

  Decision& decisionFor(Type type) { return type == Type::Audio ? _audio : _subtitles; }
  void onTracks(const EngineTracks& tracks);
  /// False while the track to choose may be still to come.
  bool chooseByItself(Type type);
  void preferDescription();
  /// The engine itself leaves out sound that joins a running stream.
  void hearWhatJoins();
  Pending<bool> attach(const SubtitleFile& file);
  void keep(const EngineTrack& track);
  void select(Type type, const QString& id);
  void setSubtitleDelay(double seconds);

  Playback& _playback;
  EngineTracks _tracks;
  Decision _audio;
  Decision _subtitles;
  std::optional<SubtitleFile> _subtitleFile; ///< the latest, which every new open gets again
  bool _adPreferred = false;
  bool _isSilent = false; ///< the open stream has no sound so far
};
