/*
 * Fetches a package into a ".part" file, checks it and then renames it. `download` runs up to
 * three attempts; in each, `accept` decides from the status whether the body continues the file or
 * replaces it, `receiveBody` writes it and `verify` checks the result. `_validator`,
 * `_progress.total` and the part file carry over between attempts and make resuming possible,
 * until `startOver` clears the first two.
 */
#include "update/update_download.h"

#include "base/files.h"
#include "base/worker.h"

#include <QCryptographicHash>

namespace {

// Limits the wait for the head and for the next piece, not the whole transfer, so a slow line that
// keeps moving isn't cut off.
constexpr Millis patience = 20s;

// Empty when the file can't be read, which `verify` treats as a mismatch.
QString sha256Of(const QString& path) {
  QFile file(path);
  QCryptographicHash hash(QCryptographicHash::Sha256);
  return file.open(QFile::ReadOnly) && hash.addData(&file) ? hash.result().toHex() : QString();
}

} // namespace

QCoro::Task<Result<>> UpdateDownload::download(QString url, QString path, QString sha256) {
  // Keeps the object alive across the waits, even when its owner lets go of it.
  const auto self = shared_from_this();
  if (!_part.fileName().isEmpty())
    co_return Failure(Failure::Other, "Use a new transfer for each download.");
  _part.setFileName(path + ".part");

  Result<> outcome;
  while (!_cancelled.isResolved()) {
    outcome = co_await attempt(url, sha256);
    _stream.reset();
    // A failed `receiveBody` may leave the file open, and the next attempt has to open it again.
    _part.close();
    if (outcome || _progress.attempt == attempts) break;
    // The pause uses the old number, 1 s and then 2 s, while listeners are already told the new
    // one.
    const Millis pause = _progress.attempt++ * 1s;
    tell();
    co_await withTimeout(_cancelled, pause);
  }
  // A cancel wins even over an attempt that has just succeeded.
  if (_cancelled.isResolved()) outcome = Failure(Failure::Cancelled);
  _cancelled.resolve(); // the pauses that ran out still wait for it
  if (outcome) outcome = Files::replace(_part.fileName(), path);
  if (!outcome) _part.remove();
  co_return outcome;
}

void UpdateDownload::cancel() {
  _cancelled.resolve();
  if (_stream) _stream->abort();
}

QCoro::Task<Result<>> UpdateDownload::attempt(QString url, QString sha256) {
  // Without a validator the bytes on disk can't be tied to the server's copy, so they are fetched
  // again.
  const qint64 offset = _validator.isEmpty() ? 0 : _part.size();
  // A compressed body would break the count against Content-Length and the offsets of a resume.
  HttpRequest request{.url = url,
                      .headers = {{"Accept-Encoding", "identity"}},
                      .timeout = {},
                      .headTimeout = patience,
                      .gapTimeout = patience};
  if (offset > 0) {
    request.headers.append({"Range", "bytes=" + QByteArray::number(offset) + '-'});
    // An unchanged copy is answered with 206 and the rest, a changed one with 200 and the whole.
    request.headers.append({"If-Range", _validator});
  }
  const auto head = co_await _stream.emplace(request).head();
  if (!head) co_return head.failure();
  if (auto accepted = accept(*head, offset); !accepted) co_return accepted;
  tell();
  if (auto received = co_await receiveBody(); !received) co_return received;
  co_return co_await verify(sha256);
}

Result<> UpdateDownload::accept(const HttpHead& head, qint64 offset) {
  if (head.status == 200) {
    bool hasLength = false;
    const qint64 length = head.header("content-length").toLongLong(&hasLength);
    _progress.total = hasLength ? std::optional(length) : std::nullopt;
    _progress.received = 0;
    const QByteArray tag = head.header("etag");
    // A weak tag may not be used in If-Range, so the date takes its place. If both are missing,
    // the next attempt starts at zero.
    _validator = tag.isEmpty() || tag.startsWith("W/") ? head.header("last-modified") : tag;
    return {};
  }
  if (head.status == 416) return startOver("Invalid partial download");
  if (head.status != 206) return Failure::ofStatus(head.status);

  const QByteArray range = head.header("content-range");
  // For offset 50001, "bytes 50001-200003/200004" gives size 200004 and is rebuilt identically. An
  // unknown size, "*", reads as 0 and fails the comparison.
  const qint64 size = range.sliced(range.lastIndexOf('/') + 1).toLongLong();
  const bool isTheRest = range == u"bytes %1-%2/%3"_qs.arg(offset).arg(size - 1).arg(size).toUtf8();
  if (!isTheRest || offset == 0 || size != _progress.total.value_or(size))
    return startOver("Invalid Content-Range");
  _progress.total = size;
  _progress.received = offset;
  return {};
}

QCoro::Task<Result<>> UpdateDownload::receiveBody() {
  const Failure unwritable(Failure::Storage, "The update can't be written");
  const auto mode = _progress.received > 0 ? QFile::Append : QFile::Truncate;
  // Unbuffered, so the size on disk, from which the next attempt resumes, agrees with the bytes
  // counted.
  if (!_part.open(QFile::WriteOnly | QFile::Unbuffered | mode)) co_return unwritable;
  while (true) {
    const auto piece = co_await _stream->read();
    if (!piece) co_return piece.failure();
    if (piece->isEmpty()) break;
    if (_part.write(*piece) != piece->size()) co_return unwritable;
    _progress.received += piece->size();
    tell();
  }
  _part.close();
  // The validator stays, so the next attempt can go on from here.
  if (_progress.received == 0 || _progress.received != _progress.total.value_or(_progress.received))
    co_return Failure(Failure::Unreachable, "Incomplete update download");
  co_return Result<>();
}

QCoro::Task<Result<>> UpdateDownload::verify(QString sha256) {
  const bool isZip = _part.open(QFile::ReadOnly) && _part.read(4) == "PK\x03\x04";
  _part.close();
  if (!isZip) co_return startOver("Invalid update archive");
  // Waited for even after a cancel: Windows can't remove a file that is being read.
  const QString found = co_await inBackground([path = _part.fileName()] { return sha256Of(path); });
  if (found.isEmpty() || found != sha256.toLower()) co_return startOver("Update checksum mismatch");
  co_return Result<>();
}

// The part file stays too: with no validator the offset is 0, and a 200 truncates it.
Failure UpdateDownload::startOver(const QString& why) {
  _validator.clear();
  _progress.total.reset();
  return {Failure::Unreadable, why};
}

void UpdateDownload::tell() const {
  if (!_cancelled.isResolved()) _onProgress(_progress);
}
