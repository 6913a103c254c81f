#pragma once

#include "base/http_server.h"
#include "base/turn.h"
#include "trailers/trailer_stream.h"

#include <QHash>

/// Serves the separate picture and sound of a trailer to the engine, on loopback. Video sites
/// throttle whoever asks for such a file in one go, so it is fetched piece by piece.
/// It closes when it is destroyed.
class TrailerTransport {
public:
  /// For the engine. `audio` is empty where the sound is in the video, or is left out.
  struct Playable {
    QString video;
    QString audio;
  };

  TrailerTransport();

  /// A stream in one file plays from its own address. Fails when the transport has closed
  /// meanwhile, or when the length of a file can't be had.
  QCoro::Task<Result<Playable>> playable(TrailerStream stream, bool muted);

private:
  QCoro::Task<Result<QString>> offer(TrailerFile file);
  QCoro::Task<ServedReply> answer(HttpCall& call) const;

  QHash<QString, TrailerFile> _files; ///< by a path that nobody can guess
  HttpServer _server;
  Turn _life;
};
