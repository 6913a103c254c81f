#include "downloads/transfer/file_fetch.h"

#include "base/charset.h"
#include "base/program_name.h"
#include "base/worker.h"
#include "playback/engine/media_boot.h"

namespace {

/// No film or episode is so short, and no message so long.
constexpr qint64 longestMessage = 64 * 1024;

HttpRequest fileRequest(const QString& url, qint64 from) {
  HttpRequest request{
      .url = url,
      .headers = {{"User-Agent", ProgramName::wellKnown}, {"Accept-Encoding", "identity"}},
      .timeout = 0ms,
      .headTimeout = longestSilence,
      .gapTimeout = longestSilence};
  if (from > 0) request.headers.append({"Range", "bytes=" + QByteArray::number(from) + '-'});
  return request;
}

/// What a provider says with status 200 when it is busy. Films come under every content type.
bool isMessage(const HttpHead& head, const QByteArray& start) {
  if (head.status != 200 || !looksLikeText(start)) return false;
  return std::max(head.header("Content-Length").toLongLong(), qint64(start.size())) <=
             longestMessage ||
         looksLikeWebPage(start) || start.left(64).trimmed().startsWith("{\"");
}

} // namespace

Worker& FileFetch::worker() {
  // Never destroyed: a transfer may run while the process ends.
  static auto* const worker = new Worker(u"downloads"_qs);
  return *worker;
}

std::shared_ptr<FileFetch> FileFetch::start(QString url, std::shared_ptr<FetchFile> file,
                                            std::function<void()> onServed) {
  ensureMediaEngine();
  const std::shared_ptr<FileFetch> fetch(
      new FileFetch(std::move(url), std::move(file), std::move(onServed)));
  worker().post([fetch] {
    whenDone(fetch->run(),
             [fetch](FetchEnd end) { onMainThread([fetch, end] { fetch->_ended.resolve(end); }); });
  });
  return fetch;
}

void FileFetch::abort() {
  worker().post([self = shared_from_this()] {
    if (self->_stream) self->_stream->abort();
  });
}

QCoro::Task<FetchEnd> FileFetch::run() {
  const auto from = _file->wanted();
  if (!from) co_return co_await _file->end(FetchFile::Closed::Properly);
  const qint64 before = _file->progress().added;
  const Millis began = Clock::steady();
  FetchEnd end = co_await connect(*from);
  end.bytes = end.kind == FetchEnd::Refused ? 0 : _file->progress().added - before;
  end.lasted = Clock::steady() - began;
  co_return end;
}

QCoro::Task<FetchEnd> FileFetch::connect(qint64 from) {
  HttpStream stream(fileRequest(_url, from));
  _stream = &stream;
  const auto closed = qScopeGuard([this] { _stream = nullptr; });

  const auto head = co_await stream.head();
  if (!head)
    co_return {head.failure().kind == Failure::Cancelled ? FetchEnd::Cancelled
                                                         : FetchEnd::Unreachable};
  const bool isOutside = head->status == 416 && from > 0;
  if (head->status >= 300 && !isOutside) co_return {FetchEnd::Status, head->status};
  QByteArray first;
  if (!isOutside) {
    const auto piece = co_await stream.read();
    if (piece && piece->left(16).contains("#EXTM3U")) co_return {FetchEnd::Unsavable};
    // The file ends here, whatever its length is said to be. A server that stays silent may still
    // send the rest.
    const bool isSilent = !piece && piece.failure().kind == Failure::Timeout;
    if (head->status == 206 && piece.valueOr({}).isEmpty() && !isSilent)
      co_return {FetchEnd::Truncated};
    if (!piece || piece->isEmpty() || isMessage(*head, *piece)) co_return {FetchEnd::Refused};
    first = *piece;
  }
  if (const auto end = _file->begin(*head)) co_return *end;
  co_return co_await receive(stream, first);
}

QCoro::Task<FetchEnd> FileFetch::receive(HttpStream& stream, QByteArray first) {
  using enum FetchFile::Closed;
  Result<QByteArray> piece = first;
  bool isTold = false;
  Millis checkedAt = Clock::steady();
  for (; piece && !piece->isEmpty(); piece = co_await stream.read()) {
    const auto end = _file->take(*piece);
    publish();
    if (end) co_return *end;
    if (_file->progress().isServed && !std::exchange(isTold, true))
      onMainThread([self = shared_from_this()] { self->_onServed(); });
    if (Clock::steady() - checkedAt < 1s) continue;
    if (!_file->isThere()) co_return {FetchEnd::Unwritable};
    checkedAt = Clock::steady();
  }
  if (!_file->isThere()) co_return {FetchEnd::Unwritable};
  const FetchEnd end = co_await _file->end(piece ? Properly : Broken);
  publish();
  co_return end;
}

void FileFetch::publish() {
  const auto progress = _file->progress();
  _received = progress.received;
  _total = progress.total;
  _missing = progress.missing.count();
}
