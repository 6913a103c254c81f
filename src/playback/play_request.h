#pragma once

#include "media/epg_program.h"
#include "media/episode.h"
#include "media/media_item.h"
#include "sources/lines/line_claim.h"
#include "sources/provider_link.h"
#include "store/audience.h"
#include "store/source.h"

/// The episodes of a season with their addresses, and which of them plays.
struct EpisodeQueue {
  QList<MediaItem> items;
  QStringList urls;
  int index = 0;
};

/// A programme in a channel's archive. It can be asked for from its middle on.
struct ArchivedProgram {
  Source source;
  MediaItem channel;
  EpgProgram program;
  /// In steps of so many seconds; 0 where the archive gives only whole programmes.
  int step = 0;

  /// The latest second, up to that one, with which the archive can begin.
  double beginBefore(double second) const;
  LinkMaker linkFrom(double second) const;
};

/// What a player is opened with. Begin with one of the functions below, and fill in the rest.
struct PlayRequest {
  QString title;
  /// The provider's address: a network address, whatever it says. Empty when there is none.
  QString url;
  /// The channel, film or episode. None for a bare address such as a replay, which plays like a
  /// film but stores no progress.
  std::optional<MediaItem> item;
  /// That of the title. Where none is named, the one that is current as the playback begins.
  QString sourceId;
  QString versionId;    ///< the film's version that plays, where `item` is its card
  QString versionName;  ///< as the provider writes it
  int startSeconds = 0; ///< 5 or less: from the beginning
  std::optional<EpisodeQueue> queue;
  QList<MediaItem> zapList;
  /// Without a list, a channel's neighbours are the household's favourites, not its category.
  bool zapsFavorites = false;
  QString origin = QStringLiteral("user"); ///< or "next", "autonext", "rescue", "stillwatching"
  bool hasVersions = false;                ///< the page below offers other versions of the title
  QSet<QString> ids;                       ///< of all versions: progress replaces theirs
  std::optional<VariantGroup> then;        ///< the second film of a double feature
  bool noBookkeeping = false; ///< it stands in for another source's title: nothing is recorded
  QStringList triedSources;   ///< of a rescue, see `Rescue::tried`

  /// Makes `url` anew. Without it `url` is used again.
  LinkMaker renew;
  /// `url` is from another day: where it is refused, there may be a new one.
  bool isKept = false;
  /// Whose line it takes. Without one the address decides.
  std::optional<LineAccount> account;
  /// Another device has named the address: it may lead to no server of this machine.
  bool isFromOutside = false;
  /// A download or a recording, played in place of `url`. Only ever a path that the program made.
  QString localFile;
  /// What a replay is of.
  std::optional<ArchivedProgram> replay;
  /// The length of a replay, which its stream may not tell; 0 when unknown.
  int knownSeconds = 0;

  bool hasStream() const { return !url.isEmpty() || !localFile.isEmpty(); }
  ProviderLink link() const { return {url, renew}; }
  LineAccount lineAccount() const { return account ? *account : LineAccount::ofAddress(url); }
  LineClaim lineClaim(LineUse use) const;
  /// None once it has been removed: what was downloaded from it still plays.
  std::optional<Source> source() const;
  bool is(MediaKind kind) const { return item && item->kind == kind; }
  bool isLive() const { return is(MediaKind::live); }
  /// How long the film or episode was when it was last played from there; 0 where nobody knows.
  int lastSeconds() const;
  /// Empty for all but an episode.
  QString seriesId() const;
  /// For diagnostics, which count a bare address as "live".
  QString kindName() const { return ::kindName(item ? item->kind : MediaKind::live); }
};

// These ask the provider for the address, 30 s at most. When it gives none the request has no
// stream. A title that was kept is found in today's catalog: only what is surely the same plays,
// and only what is for `viewer`.

/// A channel, a film, or an episode with the id that `EpisodeItem` gives it.
QCoro::Task<PlayRequest> playRequestFor(Source source, MediaItem item,
                                        Audience viewer = Audience::current());
/// A channel with those that it can be zapped to.
QCoro::Task<PlayRequest> channelRequestFor(Source source, MediaItem channel,
                                           QList<MediaItem> zapList,
                                           Audience viewer = Audience::current());
/// An episode whose row is at hand, which saves asking for its series.
QCoro::Task<PlayRequest> playRequestFor(Source source, MediaItem item, Episode episode);
/// A programme from a channel's archive.
QCoro::Task<PlayRequest> replayRequestFor(Source source, MediaItem channel, EpgProgram program);

/// The same as `playRequestFor` where an unused address is at hand: from the history, or a queue.
PlayRequest playRequestAt(const QString& url, const Source& source, const MediaItem& item,
                          const Audience& viewer = Audience::current());
