/*
 * Fetches a hole over one upstream connection: `run` opens it, `accept` judges the reply's head,
 * and `append` writes what arrives. The piece is entered in the shared PieceSet after each write,
 * so others can use it while it grows. `cancel` can come during a co_await, so `run` checks for a
 * closed upstream after each.
 */
#include "relay/worker/download_job.h"

#include "base/random_token.h"

#include <QDir>

DownloadJob::DownloadJob(std::shared_ptr<PieceSet> set, ByteSpan hole, const QString& folder)
    : _set(std::move(set)), _hole(hole), _file(QDir(folder).filePath(randomToken() + u".part"_qs)) {
}

QCoro::Task<bool> DownloadJob::run(std::function<void()> progress) {
  const auto head = co_await _upstream.open(url(), _hole.from);
  if (_upstream.isClosed() || !head || !accept(*head)) co_return false;
  // Unbuffered, since a reader may want every byte as soon as it counts as stored.
  if (!_file.open(QFile::WriteOnly | QFile::Unbuffered)) co_return false;

  // `missing` dereferences the total, which `accept` has set by now.
  while (missing() > 0) {
    const auto bytes = co_await _upstream.read();
    if (_upstream.isClosed()) co_return false;
    if (!bytes || bytes->isEmpty() || !append(*bytes)) co_return _written > 0;
    progress();
  }
  co_return false;
}

void DownloadJob::cancel() {
  _upstream.close();
  // Without a byte written no piece names the file, so it would be left behind.
  if (_file.isOpen() && _written == 0) _file.remove();
  _file.close();
}

/// Panels answer a stream's address with an error page as readily as with an error status.
bool DownloadJob::accept(const HttpHead& head) {
  const auto extent = startOf(head, _hole.from, _set->total);
  if (!extent || extent->start != _hole.from || extent->total < StoredTitle::leastBytes ||
      extent->total != _set->total.value_or(extent->total))
    return false;
  const QByteArray type = head.header("Content-Type");
  if (type.toLower().startsWith("text/") || type.toLower().contains("json")) return false;
  _set->total = extent->total;
  if (!type.isEmpty()) _set->mime = type;
  return true;
}

bool DownloadJob::append(QByteArrayView bytes) {
  // The reply may run past the hole; the surplus is cut off here.
  const qint64 wanted = std::min<qint64>(bytes.size(), missing());
  const qint64 written = _file.write(bytes.data(), wanted);
  if (written <= 0) return false;
  _written += written;
  _set->pieces[_hole.from] = {_file.fileName(), _written};
  // A short write, as on a full disk, keeps its bytes but ends the job.
  return written == wanted;
}
