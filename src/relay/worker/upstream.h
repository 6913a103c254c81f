#pragma once

#include "base/http.h"

/// Which bytes of a file an answer carries.
struct AnswerExtent {
  qint64 start = 0;
  qint64 total = 0;

  bool operator==(const AnswerExtent&) const = default;
};

/// Of the answer to a request from byte `from`; none when it doesn't tell.
std::optional<AnswerExtent> startOf(const HttpHead& head, qint64 from, std::optional<qint64> total);

/// The relay's connection to a provider. It asks as the media engine would, since the provider
/// must take both for one viewer. Who waits for it keeps it alive.
class Upstream {
public:
  /// `silence`: the longest pause within the body; 0 for any.
  explicit Upstream(Millis silence = {}) : _silence(silence) {}

  /// Replaces the previous request.
  QCoro::Task<Result<HttpHead>> open(QString url, qint64 from);
  /// The next bytes; none at the end.
  QCoro::Task<Result<QByteArray>> read() { return _stream->read(); }
  /// For good: who waits, now or later, gets `Cancelled`.
  void close();
  bool isClosed() const { return _closed; }

private:
  const Millis _silence;
  std::optional<HttpStream> _stream;
  bool _closed = false;
};
