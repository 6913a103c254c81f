/*
 * Feeds one reply block by block, from `_position` to the file's end. next() takes a block from a
 * stored piece or, where none covers the position, opens a gap and pipes the provider's bytes
 * until the next piece begins. `_gap` exists while the provider is in use, so its presence decides
 * which way the next block comes.
 */
#include "relay/worker/title_reader.h"

#include "base/app_log.h"

namespace {

constexpr qint64 chunkSize = 256 * 1024;
/// An engine that has read a file's head mostly jumps to its index next. Meanwhile the provider is
/// left alone.
constexpr Millis supersedeWait = 300ms;
constexpr int attempts = 4;
constexpr Millis betweenAttempts = 1500ms;

void journal(const char* text) { AppLog::add(u"relay"_qs, QString::fromLatin1(text)); }

} // namespace

TitleReader::TitleReader(std::shared_ptr<PieceSet> set, qint64 start, Callbacks callbacks)
    : _set(std::move(set)), _callbacks(std::move(callbacks)), _position(start) {}

QCoro::Task<QByteArray> TitleReader::next(HttpCall& call) {
  if (_position >= *_set->total) co_return {};
  // The pause applies between a served piece and a new gap; a reply that starts in a gap asks at
  // once.
  if (!_gap && _servedPiece && !_set->pieceAt(_position) && !co_await call.wait(supersedeWait))
    co_return {};

  QByteArray bytes;
  // An open gap is read to its end before stored pieces are looked at again.
  if (const auto piece = _gap ? std::nullopt : _set->pieceAt(_position))
    bytes = readPiece(*piece);
  else if (_gap || co_await openGap(call))
    bytes = co_await readGap();

  _position += bytes.size();
  if (_gap && _position == _gap->end) markRefused(false);
  if (_gap && (_position == _gap->end || bytes.isEmpty())) _gap.reset();
  // The total isn't reached here, so an empty block is a failure, and the call is cut instead of
  // ending like a complete reply.
  if (bytes.isEmpty()) call.cut();
  co_return bytes;
}

void TitleReader::close() {
  // The gap itself stays, because a waiting next() still uses it.
  if (!_gap) return;
  _gap->upstream.close();
  _gap->speed.reset();
}

QByteArray TitleReader::readPiece(ByteSpan piece) {
  if (const QString& path = _set->pieces.at(piece.from).path; _file.fileName() != path) {
    _file.close();
    _file.setFileName(path);
    _file.open(QFile::ReadOnly | QFile::Unbuffered);
  }
  const qint64 offset = _position - piece.from;
  _servedPiece = true;
  if (_file.isOpen() && _file.seek(offset))
    if (auto bytes = _file.read(std::min(chunkSize, piece.end - _position)); !bytes.isEmpty())
      return bytes;

  journal("saved piece short");
  // Keeps what lies before the failed read: at offset 300 of a file with 200 bytes, the piece
  // shrinks to 200. A file that can't be opened leaves 0.
  const qint64 readable = _file.isOpen() ? std::min(offset, _file.size()) : 0;
  _file.close();
  _set->shorten(piece.from, readable);
  _callbacks.storeChanged();
  return {};
}

QCoro::Task<bool> TitleReader::openGap(HttpCall& call) {
  // Made before the first wait, so that isInGap() already holds while the download is being ended.
  _gap = std::make_unique<Gap>();
  if (const Millis grace = _callbacks.freeLine(); grace > 0ms && !co_await call.wait(grace))
    co_return false;
  _gap->end = _set->nextPieceAfter(_position).value_or(*_set->total);

  const auto head = co_await askProvider(call);
  if (!head) co_return false;
  const auto extent = startOf(*head, _position, _set->total);
  if (!extent || extent->total != _set->total ||
      (extent->start != _position && extent->start != 0)) {
    journal("provider answered another range");
    co_return false;
  }
  // A provider that starts at 0 when asked for byte 5000 has 5000 bytes to skip; one that starts
  // at 5000 has none.
  _gap->toSkip = _position - extent->start;
  _gap->speed.emplace(_callbacks.gapSpeed);
  co_return true;
}

QCoro::Task<std::optional<HttpHead>> TitleReader::askProvider(HttpCall& call) {
  int refusals = 0;
  for (int attempt = 0; attempt < attempts; ++attempt) {
    if (attempt > 0 && !co_await call.wait(betweenAttempts)) co_return std::nullopt;
    const auto head = co_await _gap->upstream.open(_set->url, _position);
    if (!call.isOpen()) co_return std::nullopt;
    if (head && (head->status == 200 || head->status == 206)) co_return *head;
    if (head && head->status / 100 == 4) ++refusals;
  }
  // One attempt without a 4xx status, such as a timeout, is enough to leave the mark alone.
  if (refusals == attempts) markRefused(true);
  journal("provider refused the rest");
  co_return std::nullopt;
}

QCoro::Task<QByteArray> TitleReader::readGap() {
  for (;;) {
    auto bytes = (co_await _gap->upstream.read()).valueOr({});
    if (_gap->upstream.isClosed()) co_return {};
    if (bytes.isEmpty()) {
      journal("provider stopped early");
      co_return {};
    }
    // With 300 to skip and blocks of 200, the first block vanishes and the second loses 100.
    const qint64 skipped = std::min<qint64>(_gap->toSkip, bytes.size());
    _gap->toSkip -= skipped;
    if (skipped > 0) bytes.remove(0, skipped);
    if (bytes.size() > _gap->end - _position) bytes.truncate(_gap->end - _position);
    _gap->speed->add(bytes.size());
    if (!bytes.isEmpty()) co_return bytes;
  }
}

void TitleReader::markRefused(bool refused) {
  if (std::exchange(_set->refused, refused) != refused) _callbacks.storeChanged();
}
