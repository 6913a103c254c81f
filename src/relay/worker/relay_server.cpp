/*
 * Serves stored titles over HTTP at a path that ends in the set's token. `answer` settles status
 * and headers from the PieceSet and leaves the body to a TitleReader. One reader is served at a
 * time: a new one drops the call before it. Calls and readers are held weakly here, so the server
 * keeps neither alive.
 */
#include "relay/worker/relay_server.h"

namespace {

const auto pathPrefix = u"/v/"_qs;

QCoro::Task<ServedReply> atOnce(ServedReply reply) { co_return reply; }

} // namespace

RelayServer::RelayServer(const PieceStore& store, TitleReader::Callbacks callbacks)
    : _store(store), _callbacks(std::move(callbacks)),
      _server([this](HttpCall& call) { return atOnce(answer(call)); }) {}

QString RelayServer::localUrl(const PieceSet& set) {
  if (_server.port() == 0 && !_server.listen()) return {};
  return _server.address() + pathPrefix + set.token;
}

bool RelayServer::isInGap() const {
  const auto reader = _reader.lock();
  return reader && reader->isInGap();
}

ServedReply RelayServer::answer(HttpCall& call) {
  const QString path = call.request().path();
  const auto set =
      path.startsWith(pathPrefix) ? _store.byToken(path.mid(pathPrefix.size())) : nullptr;
  // Without the total no length can be promised.
  if (!set || !set->total) return ServedReply::empty(404);

  const auto range = call.request().rangeStart();
  const qint64 start = range.value_or(0);
  const qint64 total = *set->total;
  // A start equal to the total is already outside, as the last byte is total - 1.
  if (start >= total) return {416, {{"Content-Range", "bytes */" + QByteArray::number(total)}}};
  // After a refusal stored bytes are still served, but a start in a hole could not be filled.
  if (set->refused && !set->pieceAt(start)) return ServedReply::empty(502);

  ServedReply reply{.status = range ? 206 : 200,
                    .headers = {{"Content-Type", set->mime}, {"Accept-Ranges", "bytes"}},
                    .length = total - start};
  if (range)
    reply.setHeader("Content-Range",
                    u"bytes %1-%2/%3"_qs.arg(start).arg(total - 1).arg(total).toLatin1());
  // Returns before the older call is dropped, so a HEAD doesn't interrupt playback.
  if (call.request().method == "HEAD") return reply;

  if (const auto older = std::exchange(_call, call.weak_from_this()).lock()) older->drop();
  const auto reader = std::make_shared<TitleReader>(set, start, _callbacks);
  _reader = reader;
  call.whenClosed([known = _reader] {
    if (const auto reader = known.lock()) reader->close();
  });
  reply.body = reader;
  return reply;
}
