#pragma once

#include <QElapsedTimer>
#include <QHash>
#include <QTimeZone>
#include <array>
#include <map>

#include "base/clock.h"
#include "peers/services/lines.h"
#include "peers/services/live_loop.h"
#include "peers/services/panel_ids.h"
#include "peers/services/service.h"

/// Everything that plays: live channels in real time (.ts and .m3u8), their archive in all its
/// forms of address, films and episodes with ranges.
class Streams final : public Service {
public:
  /// A channel that no list names, in 1920 × 1080.
  static constexpr int fullHdChannel = 1;
  /// These are in 1280 × 720. The program that asks for them depends on `peers_hd_clip`.
  static constexpr std::array hdChannels{2, 3, 4, 5};
  /// Another, which has sound alone.
  static constexpr int radioChannel = 6;
  /// Another, whose pictures are made of two fields.
  static constexpr int interlacedChannel = 7;

  /// All channels show `clock.ts`, if they are to show a clock.
  Streams(const DemoHousehold& household, Lines& lines, const PanelIds& ids, int liveHeadStart,
          bool showsClock);

  /// In which a panel wants the begin of a replay: an hour ahead of UTC all the year, and few
  /// people's own.
  static QTimeZone panelZone() { return QTimeZone("Africa/Algiers"); }

  /// `kind` is "live", "movie" or "series".
  static QString pathOf(const QString& kind, Account account, int id, const QString& extension);

  /// A portal's links hold none.
  PanelIds idsFor(Account account) const { return account == Account::Portal ? PanelIds() : _ids; }

  std::optional<ServedReply> answer(const ServedRequest& request, HttpCall& call) override;

  /// What is asked for, whatever the form of its address.
  struct Wanted {
    enum class Kind { Live, Archive, Film, Episode };

    Kind kind = Kind::Live;
    int id = 0;
    QString extension;
    /// The length of an archived programme, and its begin in seconds since 1970.
    qint64 seconds = 3600;
    qint64 start = 0;
    /// With the extension "mpegts", the number of an HLS segment.
    qint64 segment = 0;
    /// Of a list and its segments, where a provider ends those that have lost their line.
    QString session = {};
  };

  /// For a caller that has checked the login itself.
  ServedReply play(const Wanted& wanted, Account account, const ServedRequest& request,
                   HttpCall& call);
  void cutLive(LiveEnd how);
  void setProgramme(Programme programme) { _programme = programme; }
  void setArchiveHabits(ArchiveHabits habits) { _archive = habits; }
  void keepBroadcasts() { _keepsBroadcasts = true; }
  QByteArrayList keptBroadcasts() const;
  /// Whether a panel's channels are at "/USER/PASSWORD/ID", and nowhere else.
  void setBareChannels(bool bare) { _hasBareChannels = bare; }

private:
  class Broadcast;

  ServedReply beginSession(const QString& stream, Account account, const ServedRequest& request,
                           HttpCall& call);
  ServedReply refuse(Refusal how, HttpCall& call);
  ServedReply noticeOf(const Lapse& lapse, const Wanted& wanted, const ServedRequest& request);
  ServedReply file(const Wanted& wanted, const ServedRequest& request);
  ServedReply channel(const Wanted& wanted, const ServedRequest& request);
  QByteArray clip(const QString& name);
  const LiveLoop& loopOf(int channel);
  /// The second that all channels are broadcasting, since 1970. Every second looks the same live
  /// and from the archive, down to its timestamps.
  qint64 onAir() const;

  const DemoHousehold& _household;
  Lines& _lines;
  const PanelIds& _ids;
  int _liveHeadStart;
  bool _showsClock;
  int _sessions = 0;
  Programme _programme = Programme::Whole;
  ArchiveHabits _archive;
  const qint64 _startedAt = Clock::nowMs() / 1000;
  bool _hasBareChannels = false;
  QElapsedTimer _running;
  const Millis _since = Clock::steady();
  bool _keepsBroadcasts = false;
  std::vector<std::shared_ptr<QByteArray>> _kept;
  QHash<QString, QByteArray> _clips;
  std::map<QString, LiveLoop> _loops;
  std::vector<std::weak_ptr<Broadcast>> _broadcasts;
};
