#pragma once

#include <QByteArray>
#include <chrono>
#include <optional>

/// What goes wrong with a request. Members combine: `{.delay = 2s, .cutAfter = 1000}`.
struct Fault {
  /// How a text reply is encoded and what its content type says about that.
  enum class Charset { Unchanged, Utf8Unlabelled, Latin1, Latin1Unlabelled, Latin1LabelledUtf8 };

  /// Answers this status instead of asking the service.
  int status = 0;
  /// Answers these bytes instead of asking the service, with `status` or else 200.
  std::optional<QByteArray> body = {};
  /// The content type of `body`.
  QByteArray type = "text/html";
  /// The compression that `body` claims.
  QByteArray encoding = {};
  /// The wait before the head. Moving the `Clock` counts; clearing the fault ends it.
  std::chrono::milliseconds delay = {};
  /// The connection is closed without an answer.
  bool hangUp = false;
  /// Nothing at all is sent until the fault is cleared.
  bool silent = false;
  /// The body stands still after so many bytes, until the fault is cleared.
  std::optional<qint64> stallAfter = {};
  /// The connection is closed after so many bytes of the body.
  std::optional<qint64> cutAfter = {};
  /// And so long after its beginning, however much that has brought. Moving the `Clock` counts.
  std::chrono::milliseconds closesAfter = {};
  /// The body trickles at this rate.
  qint64 bytesPerSecond = 0;
  Charset charset = Charset::Unchanged;
  /// The body is compressed and says so in "Content-Encoding".
  bool gzip = false;
  /// So many redirects, to another port, lie before the answer.
  int redirects = 0;
  /// And they lead to another host.
  bool toAnotherHost = false;
  /// A "Range" is answered with 200 and the whole file.
  bool ignoreRange = false;
  /// And yet the answer announces ranges.
  bool promisesRanges = false;
  /// The body comes in chunks, without a length.
  bool noLength = false;
  /// An answer with 200 announces so many bytes that don't come.
  qint64 excess = 0;
  /// So many requests pass before the fault sets in: `{.status = 429, .after = 5}`.
  int after = 0;
  /// The fault strikes so many requests and is then over; 0 is for ever.
  int times = 0;
  /// Programs whose "User-Agent" begins so are served as ever.
  QByteArray spares = {};
};
