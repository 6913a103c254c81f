/*
 * Serves a trailer's files to the engine from a local server that fetches them from the site in
 * pieces. playable() registers the files through offer() and returns local addresses; answer()
 * later looks up the path and streams the range through Pieces. A stream without separate sound
 * skips all that and keeps its own address.
 */
#include "trailers/trailer_transport.h"

#include <QUuid>

namespace {

constexpr qint64 firstPiece = 256 << 10; // small, for a quick start
constexpr qint64 largestPiece = 4 << 20;

QCoro::Task<Result<HttpResponse>> fetchRange(TrailerFile file, qint64 offset, qint64 length) {
  // The end of a range is inclusive: offset 0 with 262144 bytes asks for "bytes=0-262143".
  file.headers.emplaceBack("Range",
                           u"bytes=%1-%2"_qs.arg(offset).arg(offset + length - 1).toLatin1());
  auto answer = co_await Http::send(
      {.url = file.url, .headers = file.headers, .timeout = 20s, .mostBytes = largestPiece});
  // A 200 would carry the file from its start and not the range asked for, so only 206 counts.
  if (answer && answer->status != 206) co_return Failure::ofStatus(answer->status);
  co_return answer;
}

/// 0 when the site doesn't tell.
QCoro::Task<qint64> lengthOf(TrailerFile file) {
  if (file.length > 0) co_return file.length;
  const auto answer = co_await fetchRange(file, 0, 1);
  // Asks for one byte and reads the total after the slash: "bytes 0-0/5000" gives 5000, and an
  // unknown total "*" gives 0.
  co_return answer ? answer->header("Content-Range").split('/').last().toLongLong() : 0;
}

class Pieces final : public ServedBody {
public:
  Pieces(TrailerFile file, qint64 offset, qint64 length)
      : _file(std::move(file)), _offset(offset), _end(offset + length) {}

  QCoro::Task<QByteArray> next(HttpCall& call) override {
    if (_offset >= _end) co_return QByteArray();
    // Pieces grow from 256 KiB to 512 KiB, 1, 2 and then 4 MiB, and the last is cut to what
    // remains.
    const qint64 length = std::min(_size, _end - _offset);
    const auto answer = co_await fetchRange(_file, _offset, length);
    const QByteArray piece = answer ? answer->body.left(length) : QByteArray();
    // An empty piece also marks the regular end, so a failed fetch has to cut the call to be told
    // apart from it.
    if (piece.isEmpty()) call.cut();
    // Advances by what really came, so a short piece is continued right after its last byte.
    _offset += piece.size();
    _size = std::min(2 * _size, largestPiece);
    co_return piece;
  }

private:
  TrailerFile _file;
  qint64 _offset;
  qint64 _end;
  qint64 _size = firstPiece;
};

} // namespace

TrailerTransport::TrailerTransport() : _server([this](HttpCall& call) { return answer(call); }) {}

QCoro::Task<Result<TrailerTransport::Playable>> TrailerTransport::playable(TrailerStream stream,
                                                                           bool muted) {
  if (!stream.audio) co_return Playable{.video = stream.video.url};
  const auto alive = _life.now();
  const auto video = co_await offer(stream.video);
  if (!video) co_return video.failure();
  // Returns before the sound is offered, which saves a request for its length.
  if (muted) co_return Playable{.video = *video};
  if (!alive()) co_return Failure(Failure::Cancelled);
  const auto audio = co_await offer(*stream.audio);
  if (!audio) co_return audio.failure();
  co_return Playable{.video = *video, .audio = *audio};
}

QCoro::Task<Result<QString>> TrailerTransport::offer(TrailerFile file) {
  const auto alive = _life.now();
  file.length = co_await lengthOf(file);
  // The transport may be replaced or released during the request, so this comes before any use of
  // its members.
  if (!alive()) co_return Failure(Failure::Cancelled);
  if (file.length <= 0) co_return Failure(Failure::Unreadable, u"a trailer without a length"_qs);
  // The first file starts the server, and later ones share it.
  if (_files.isEmpty() && !_server.listen())
    co_return Failure(Failure::Other, u"no port for a trailer"_qs);
  const QString path = u'/' + QUuid::createUuid().toString(QUuid::Id128);
  _files.insert(path, file);
  co_return _server.address() + path;
}

QCoro::Task<ServedReply> TrailerTransport::answer(HttpCall& call) const {
  const auto file = _files.constFind(call.request().path());
  if (file == _files.cend()) co_return ServedReply::empty(404);
  co_return ServedReply::ranged(call.request(), "application/octet-stream", file->length,
                                [file = *file](qint64 offset, qint64 length) {
                                  return std::make_shared<Pieces>(file, offset, length);
                                });
}
