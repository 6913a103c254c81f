#pragma once

#include "base/http.h"

#include <QFile>

/// The transfer of one package over a flaky line: it tries again, resumes where the server allows
/// that, and gives its file the final name only when it is a zip with the right checksum.
class UpdateDownload : public std::enable_shared_from_this<UpdateDownload> {
public:
  static constexpr int attempts = 3;

  struct Progress {
    int attempt = 1;
    qint64 received = 0;
    std::optional<qint64> total;
  };

  explicit UpdateDownload(std::function<void(const Progress&)> onProgress)
      : _onProgress(std::move(onProgress)) {}

  /// Once per object, which a `shared_ptr` must own. A failure leaves no file.
  QCoro::Task<Result<>> download(QString url, QString path, QString sha256);
  /// `download` ends at once with `Failure::Cancelled`, and tells no more progress.
  void cancel();

private:
  QCoro::Task<Result<>> attempt(QString url, QString sha256);
  Result<> accept(const HttpHead& head, qint64 offset);
  QCoro::Task<Result<>> receiveBody();
  QCoro::Task<Result<>> verify(QString sha256);
  /// A failure after which the next attempt begins at the first byte.
  Failure startOver(const QString& why);
  void tell() const;

  std::function<void(const Progress&)> _onProgress;
  Progress _progress;
  /// Names the server's copy, so that a changed one comes whole. Without it nothing is resumed.
  QByteArray _validator;
  QFile _part;
  std::optional<HttpStream> _stream;
  Pending<> _cancelled;
};
