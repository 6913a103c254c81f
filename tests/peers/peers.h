#pragma once

#include <QList>
#include <QString>
#include <memory>

#include "base/http_server.h"
#include "peers/habits.h"
#include "peers/household/household.h"
#include "peers/logins.h"

/// Every service that the program talks to, played on one loopback port by a thread of its own.
/// All functions may be called from any thread and have taken effect when they return.
///
///     Peers peers;
///     peers.setFault("action=get_vod_streams", {.status = 503, .times = 1});
///     … add the source `peers.panel()` and import it …
///     EXPECT_EQ(peers.count("action=get_vod_streams"), 2);
///
/// A `match` is any piece of a request's path and query, as sent or decoded; "" matches all.
class Peers {
public:
  struct Options {
    /// 0 takes any free port.
    quint16 port = 0;
    DemoHousehold::Size size = {};
    /// Streams at once on the good panel account, the portal and the playlist. 0 is no limit,
    /// but one line for the portal.
    int connectionLimit = 0;
    /// So many seconds of a live stream come at once; the rest comes in real time.
    int liveHeadStart = 2;
    /// Every channel shows the minute and second of its pictures, live and from the archive. The
    /// program that asks for it depends on `peers_clock_clip`.
    bool showsClock = false;
    PortalKind portal = PortalKind::Panel;
  };

  /// What a user types to add a source.
  struct Source {
    /// "xtream", "stalker" or "m3u"
    QString type;
    QString name;
    QString url;
    QString user;
    QString password;
    QString mac;
  };

  /// The clips behind the streams. All are H.264 at 640 × 360.
  static constexpr int filmSeconds = 180;   ///< audio "fre" and "eng", subtitles "fre" and "eng"
  static constexpr int episodeSeconds = 24; ///< the same tracks
  /// The last bytes of a title's file are its own. Players skip them.
  static constexpr int titleMark = 24;

  /// The video of `Refusal::Clip`. No other stream is so low.
  static constexpr int refusalSeconds = 8;
  static constexpr int refusalHeight = 270;

  Peers();
  explicit Peers(const Options& options);
  ~Peers();
  Q_DISABLE_COPY_MOVE(Peers)

  /// False when the port that was asked for is taken.
  bool isListening() const;
  /// "http://127.0.0.1:" and the port.
  QString address() const;
  const DemoHousehold& household() const;

  // Where things are.

  static constexpr auto backendRoot = "/backend";
  /// The base of the program's own backend: `address()` and `backendRoot`.
  QString backendAddress() const;
  static QString backendToken();
  Source panel(Account account = Account::Good) const;
  Source portal() const;
  /// Its `url` holds the login of `Account::Playlist`. Channels with an archive take the catch-up
  /// modes default, append, shift, flussonic and xc in turn.
  Source playlist() const;
  /// The same as a file ".m3u.gz", whose server doesn't say that it is packed.
  Source packedPlaylist() const;
  QString guideUrl(GuideFile file = GuideFile::Plain) const;
  /// Streams by their place in the household's lists. Films and episodes come as "mkv" and "mp4".
  QString liveUrl(int index = 0, const QString& extension = u"ts"_qs,
                  Account account = Account::Good) const;
  QString filmUrl(int index = 0, const QString& extension = u"mkv"_qs,
                  Account account = Account::Good) const;
  /// An episode of the first series.
  QString episodeUrl(int index = 0, const QString& extension = u"mkv"_qs,
                     Account account = Account::Good) const;
  /// A live stream in 1920 × 1080. The program that asks for it depends on `peers_full_hd_clip`.
  QString fullHdLiveUrl() const;
  /// A live stream without pictures.
  QString radioUrl() const;
  /// A live stream in 720 × 576, interlaced.
  QString interlacedUrl() const;
  /// A painted picture. `shape` is "poster", "backdrop" or "logo"; a name with "missing" gives 404.
  QString pictureUrl(const QString& shape, const QString& name) const;

  /// Serves a test's own bytes at `path`, with ranges, and answers their address.
  QString serve(const QString& path, const QByteArray& bytes,
                const QByteArray& type = "application/octet-stream");

  // Switches.

  /// Of the faults that match a request, the one set last strikes.
  void setFault(const QString& match, const Fault& fault);
  void clearFault(const QString& match);
  void clearFaults();

  /// 0 for no limit. `LineHabits` has what a stream gets that finds no free line.
  void setConnectionLimit(Account account, int limit);
  void setLineHabits(Account account, LineHabits habits);
  void setPlaylistHabits(PlaylistHabits habits);
  void setPanelHabits(PanelHabits habits);
  void setArchiveHabits(ArchiveHabits habits);
  PanelHabits panelHabits() const;
  /// Running streams end, too.
  void endSubscription(Account account = Account::Good, Lapse lapse = {});
  void renewSubscription(Account account = Account::Good);
  /// Somebody else watches on one of the account's lines, until `freeLines`.
  void occupyLine(Account account = Account::OneConnection);
  void freeLines(Account account = Account::OneConnection);
  /// Ends the live streams that are running; new requests are served as before.
  void cutLiveStreams(LiveEnd how = LiveEnd::Clean);
  /// From now on `broadcasts` gives what each connection to a channel was sent, in their order.
  void keepBroadcasts();
  QByteArrayList broadcasts() const;
  /// What all channels send from now on, also to those who are watching.
  void setProgramme(Programme programme);

  /// Which of the five usual paths the portal answers on; "/server/load.php" on a panel.
  void setPortalPath(const QString& path);
  /// The token that the portal handed out last is refused from now on, in this way. So it is, too,
  /// once another television has signed in with the same MAC address.
  void expirePortalToken(PortalRefusal how = PortalRefusal::Nothing);
  /// Whether a play link of the portal opens its stream only once, as at first.
  void setPortalLinksSingleUse(bool singleUse);

  /// The JSON text that the backend keeps under a sync key; "{}" when there is none.
  QByteArray cloudDocument(const QString& key) const;
  void setCloudDocument(const QString& key, const QByteArray& json);

  // What happened.

  /// The requests that have arrived, oldest first.
  QList<ServedRequest> requests(const QString& match = {}) const;
  int count(const QString& match = {}) const;
  void clearRequests();
  /// The connections of an account that carry a stream right now.
  int openStreams(Account account = Account::Good) const;
  /// How often a stream was refused because the account had no free line.
  int refusedStreams(Account account = Account::OneConnection) const;
  /// How often one was cut for a later one, strangers included: see `LineHabits::latestWins`.
  int cutStreams(Account account = Account::OneConnection) const;

private:
  class Host;
  std::unique_ptr<Host> _host;
};
