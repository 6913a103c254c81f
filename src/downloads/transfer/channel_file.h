#pragma once

#include "downloads/transfer/fetch_file.h"
#include "downloads/transfer/growing_file.h"

/// The file of a recording: what one connection after the other brings of a channel.
///
/// In place of a channel some providers send a few seconds of video that say that the account's
/// lines are taken. It comes like the channel, so a connection is in doubt while it is young. It
/// shows in time which it is. A clip begins with the same bytes at every connection; and the clock
/// in a channel's stream goes on from one connection to the next, a clip's doesn't. Then the clips
/// are cut out. No byte of the channel is lost, however often its server hangs up.
class ChannelFile final : public FetchFile {
public:
  explicit ChannelFile(QString path);

  std::optional<qint64> wanted() override { return 0; }
  std::optional<FetchEnd> begin(const HttpHead& head) override;
  std::optional<FetchEnd> take(const QByteArray& piece) override;
  QCoro::Task<FetchEnd> end(Closed how) override;
  Progress progress() const override;
  bool isThere() const override { return _file.isThere(); }

  /// After the last connection: settles what is still in doubt.
  void finish();

private:
  /// What one connection has brought. One that repeats another's beginning adds to that.
  struct Stretch {
    qint64 from = 0; ///< in the file
    Millis beganAt{};
    Millis endedAt{};
    QByteArray beginning;
    std::optional<Millis> clock; ///< at its beginning
    bool isRepeated = false;
  };

  /// Once the beginning of a connection is there.
  std::optional<FetchEnd> recognise();
  std::optional<FetchEnd> write(QByteArrayView bytes);
  static bool isSameChannel(const Stretch& one, const Stretch& other);
  /// This stretch is the channel. Those in doubt stay if they are, too.
  void settle(const Stretch& channel);
  FetchEnd refuteProof();
  void keep(const Stretch& stretch);
  FetchEnd refuse(size_t stretch);
  void cutOut(size_t stretch);
  qint64 repeated() const;

  const QString _path;
  GrowingFile _file;
  Millis _beganAt{};
  Millis _lastByteAt{};
  /// Of the present connection, until it is recognised.
  std::optional<QByteArray> _beginning;
  /// Any of these may be a clip. The present connection adds to the last one, unless it is settled.
  std::vector<Stretch> _doubts;
  /// The latest that is surely the channel.
  std::optional<Stretch> _proof;
  QByteArrayList _clips; ///< how they begin
  Millis _coveredUntil;
  Millis _missing{};
};
