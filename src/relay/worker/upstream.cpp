/*
 * Asks a provider for a file from some byte on and works out which bytes its answer really
 * carries. open() sends the request and returns the head, startOf() reads the extent from that
 * head, and read() then delivers the body.
 */
#include "relay/worker/upstream.h"

#include "base/pattern.h"
#include "base/program_name.h"

namespace {

constexpr Millis longestHead = 20s;

} // namespace

std::optional<AnswerExtent> startOf(const HttpHead& head, qint64 from,
                                    std::optional<qint64> total) {
  const qint64 length = head.header("Content-Length").toLongLong();
  if (head.status == 200) {
    // A 200 carries the whole file, whatever byte was asked for.
    if (length > 0) return AnswerExtent{0, length};
    return total ? std::optional(AnswerExtent{0, *total}) : std::nullopt;
  }
  if (head.status != 206) return std::nullopt;

  // Eighteen digits at most, so the numbers fit in a qint64. "bytes 400-999/1000" gives start 400
  // and total 1000.
  static const Pattern contentRange(uR"(bytes\s+(\d{1,18})-\d+/(\d{1,18}))");
  const QString told = QString::fromLatin1(head.header("Content-Range"));
  if (const auto range = contentRange.match(told))
    return AnswerExtent{range.view(1).toLongLong(), range.view(2).toLongLong()};
  if (length <= 0) return std::nullopt;
  // Without a usable range the length can still prove it: 600 bytes from 400 fit a total of 1000.
  if (total && length == *total - from) return AnswerExtent{from, *total};
  return from == 0 ? std::optional(AnswerExtent{0, length}) : std::nullopt;
}

QCoro::Task<Result<HttpHead>> Upstream::open(QString url, qint64 from) {
  if (_closed) co_return Failure(Failure::Cancelled);
  // A connection that is kept for later may count as a stream.
  HttpRequest request{.url = url,
                      .headers = {{"User-Agent", ProgramName::at(url, "libmpv")},
                                  {"Accept-Encoding", "identity"},
                                  {"Connection", "close"}},
                      .timeout = 0ms,
                      .headTimeout = longestHead,
                      .gapTimeout = _silence,
                      .mostRedirects = 5};
  if (from > 0) request.headers.append({"Range", "bytes=" + QByteArray::number(from) + '-'});
  co_return co_await _stream.emplace(request).head();
}

void Upstream::close() {
  // Set before the abort, so whoever wakes from it finds isClosed() true.
  _closed = true;
  if (_stream) _stream->abort();
}
