#pragma once

#include "downloads/transfer/fetch_file.h"
#include "downloads/transfer/growing_file.h"

#include <QCryptographicHash>
#include <QSet>

/// The file of a recording: what one connection after the other brings of a channel.
///
/// In place of a channel some providers send a few seconds of video that say that the account's
/// lines are taken. They are the same each time, and a channel's never are. So a connection that
/// repeats an earlier one from its first byte to its last is thrown away, and nothing else ever is.
class ChannelFile final : public FetchFile {
public:
  explicit ChannelFile(QString path);

  std::optional<qint64> wanted() override { return 0; }
  std::optional<FetchEnd> begin(const HttpHead& head) override;
  std::optional<FetchEnd> take(const QByteArray& piece) override;
  QCoro::Task<FetchEnd> end(Closed how) override;
  Progress progress() const override;
  bool isThere() const override { return _file.isThere(); }

  /// After the last connection. Nothing stays of a clip that was all that came.
  void finish();

private:
  bool followsClip() const;
  bool repeatsClip(const QByteArray& piece) const;
  /// Without it, so much would be missing by now.
  Millis missingUntil(Millis now) const;

  const QString _path;
  GrowingFile _file;
  // Of the present connection.
  qint64 _from = 0;
  bool _isClip = true; ///< Nothing in it is otherwise than in the clip.
  Millis _beganAt{};
  Millis _lastByteAt{};
  QCryptographicHash _digest{QCryptographicHash::Sha1};

  QSet<QByteArray> _earlier; ///< connections
  qint64 _largestClip = 0;
  Millis _coveredUntil;
  Millis _missing{};
};
