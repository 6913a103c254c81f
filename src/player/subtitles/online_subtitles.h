#pragma once

#include "player/subtitles/open_subtitles.h"

#include <QObject>
#include <QTemporaryDir>

class TrackChoice;
struct PlayRequest;

/// Looks the playing title up at the subtitle service, lets the viewer choose, and adds the chosen
/// file as a track. The files last as long as this object.
class OnlineSubtitles : public QObject {
public:
  OnlineSubtitles(const PlayRequest& request, TrackChoice& tracks)
      : _request(request), _tracks(tracks) {}

  QCoro::Task<> search(OpenSubtitles client);

private:
  QCoro::Task<> load(OpenSubtitles client, SubResult chosen);
  /// The file's path; none when the disk refuses.
  std::optional<QString> keep(qint64 fileId, const QByteArray& file);

  const PlayRequest& _request;
  TrackChoice& _tracks;
  std::optional<QTemporaryDir> _folder;
  Turn _life;
};
