#pragma once

#include <QStringList>
#include <chrono>
#include <optional>

/// The subscriptions that the providers know.
enum class Account {
  Good,
  /// Signs in with the status "Expired"; lists and streams answer 401.
  Expired,
  /// Signs in; all lists are empty.
  Empty,
  /// It also answers ".m3u8" with 404.
  OneConnection,
  Playlist,
  Portal,
};

/// The XMLTV guides, from a day before `Clock::now()` to two days after it.
enum class GuideFile {
  Plain,
  Gzip,
  /// Plain text under a name that ends in ".gz".
  PlainNamedGzip,
  /// Every "&" stands bare.
  BareAmpersands,
  /// Ends in the middle of a programme, about half way.
  CutOff,
  /// The channels are declared after their programmes.
  ChannelsLast,
  /// 200 MB, shared among the household's channels: make it with 5,000.
  Large,
  Endless,
};

enum class LiveEnd {
  /// The body ends properly: a player sees the end of the file at once.
  Clean,
  /// The connection breaks: libmpv connects again by itself.
  Broken,
};

/// What a channel's studio sends.
enum class Programme {
  Whole,
  /// One picture in three seconds, under its sound.
  Slide,
  /// The sound has stopped without a word; the picture goes on.
  Soundless,
};

/// Whose software a portal runs.
enum class PortalKind {
  /// That of a panel, at "/c/": every stream needs a link.
  Panel,
  /// The original, at "/stalker_portal/c/": most channels and some films are listed with their
  /// address and get no link, series are films with the numbers of their episodes, and pictures
  /// have no host.
  Original,
  /// The same from its version 5 on. Most films and all series come as files, which lie below them:
  /// whoever asks for a title's id gets the files of a film, or the seasons, whose episodes have
  /// files. Only these have a command that plays.
  OriginalWithFiles,
};

/// That of an account that a portal with files has blocked.
constexpr auto blockedMac = "00:1A:79:5E:C4:28";

/// How a portal turns away a MAC address that it doesn't know, and a session that is over.
enum class PortalRefusal {
  /// 200 and not one byte
  Nothing,
  /// 401
  Status,
  /// 200 with "Authorization failed."
  Text,
};

/// What a stream gets for which there is no free line.
enum class Refusal {
  Forbidden, ///< 403
  NotFound,  ///< 404, as if there were no such stream
  Nothing,   ///< 200 without a length, and not one byte
  Clip,      ///< some seconds of video that say so, and then the end
  WholeClip, ///< the same with its length, as a film comes
  SlowClip,  ///< the same at its own pace
  LongClip,  ///< one that lasts as long as a short title, with its length
  Words,     ///< a few plain words with 200
};

/// How a provider counts the connections of an account. Each counts from its request, also while no
/// byte has flowed.
struct LineHabits {
  /// One that has closed still counts for so long.
  std::chrono::milliseconds freedAfter = std::chrono::seconds(1);
  /// A second connection for the same channel is refused like any other. Else it takes over the
  /// line of the first at once, as the seeks in a film do in any case.
  bool countsConnections = false;
  /// One that finds no free line is served, and the one that has run longest is cut. If that came
  /// in segments, those that its list still names are refused.
  bool latestWins = false;
  /// The panel's "active_cons" tells how many there were so long ago.
  std::chrono::milliseconds countLag = {};
  Refusal refusal = Refusal::Forbidden;
};

/// How a provider treats an account whose subscription has ended.
struct Lapse {
  /// In place of each stream comes a clip that says so, and lasts so long: 90 at most. With 0 every
  /// stream is refused.
  int clipSeconds = 8;
  /// Else they are given as ever.
  bool hasEmptyLists = false;
  /// Its panel says "Expired", and not "Active".
  bool isTold = true;
};

/// How the seller of a playlist writes it.
struct PlaylistHabits {
  /// Each fetch gives every address a new token, and the last one opens nothing any more.
  bool freshTokens = false;
  /// Every second address plays only with the headers that the list names for it.
  bool wantsHeaders = false;
  /// Two guides, of which the first is half of one; relative addresses, attributes in single quotes
  /// or none, episodes as "1x02" or among the films, archives that have no address.
  bool isTerse = false;
  /// A hundred and one guides, each for one channel at most.
  bool hasManyGuides = false;

  // What else changes from one day to the next.

  /// So many films are called "Undertow", in one group; and two groups, "🇩🇪 Arena" and "🇫🇷 Arena",
  /// each have a channel "Arena 1".
  int namesakes = 0;
  /// These groups are listed no more.
  QStringList droppedGroups{};
  /// "Sport" is now called "★ SPORT".
  bool hasNewGroups = false;
  /// Every stream lies on another host.
  bool hasMoved = false;
  /// Behind the name of a series.
  QString episodeForm = QStringLiteral(" S01 E%1");
  /// In which the list is written, as its server says.
  QByteArray charset{};
};

/// Names for the above, for a command line.
PlaylistHabits playlistHabitsNamed(const QStringList& names);

/// How a provider sends what its channels have shown.
struct ArchiveHabits {
  /// No faster than it was broadcast.
  bool isPaced = false;
  /// The list of a programme that is still on has no end yet, and grows.
  bool listsGrow = false;
};

/// An account's user name and password. They are invented and open nothing but the peers.
struct Login {
  QString user;
  QString password;

  static Login of(Account account);
  std::optional<Account> account() const;
  /// "user/password", as in the address of a stream.
  QString inPath() const;
  /// "username=…&password=…"
  QString inQuery() const;
};
