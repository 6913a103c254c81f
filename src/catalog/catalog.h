#pragma once

#include "sources/provider.h"
#include "store/audience.h"

/// A channel as the guide matches it with those of an XMLTV file.
struct GuideChannel {
  QString id;
  QString name;
  QString tvgId;
};

/// The one door to a source's provider, of whichever kind it is. It never touches the catalog's
/// database: that is `CatalogDb`.
///
/// A light value, made per screen or per operation; its tasks may outlive it. All facades of a
/// source share one client, and with it the downloaded playlist or the portal's session. Every
/// request has a time limit, though a long one. Interface thread only.
class Catalog {
public:
  explicit Catalog(const Source& source);
  /// Lets go of the client of a source that is gone.
  static void forget(const QString& sourceId);

  const Source& source() const { return _source; }

  /// Whether the provider lets the source in, and else why not.
  QCoro::Task<Connection> signIn() const;
  /// The same as yes or no.
  QCoro::Task<bool> authenticate() const;
  /// For a new source: also whether there is something to watch, and else what is wrong.
  QCoro::Task<Connection> testConnection() const;
  /// Whether the login still holds, or why not: in a few seconds, and never from memory.
  QCoro::Task<Connection> standing() const;
  /// The same, but of a playlist as its latest fetch has told: another one may end all addresses.
  QCoro::Task<Connection> lastStanding() const;
  /// A panel's "user_info".
  QCoro::Task<std::optional<Json>> accountInfo() const;

  // Lists

  QCoro::Task<Result<QList<Category>>> categories(MediaKind kind) const;
  /// Those of live television as the provider gave them last, if that was within a week.
  QCoro::Task<QList<Category>> lastLiveCategories() const;
  /// The audience in this source, knowing its categories of that kind where it needs them.
  QCoro::Task<Result<Audience>> informed(Audience audience, MediaKind kind) const;
  /// Channels that were kept, as they stand today: a provider moves them, and a playlist numbers
  /// its categories by their order. Those that have left are dropped.
  QCoro::Task<Result<QList<MediaItem>>> listedNow(QList<MediaItem> kept) const;
  /// What the audience may see of channels that were kept: favourites, recent ones, reminders.
  /// Hidden ones are among them.
  QCoro::Task<Result<QList<MediaItem>>> keptChannels(Audience audience,
                                                     QList<MediaItem> kept) const;
  /// What the audience may see of one category, or of all that aren't hidden. Of a portal's films
  /// and series these are only the newest.
  QCoro::Task<Result<QList<MediaItem>>> streams(MediaKind kind, Audience audience,
                                                QString categoryId = {}) const;
  /// All of a kind, with the versions of each title on one card: to be stored, not to be shown.
  QCoro::Task<Result<QList<VariantGroup>>> catalogGroups(MediaKind kind) const;
  /// The number of live channels; -1 when the provider doesn't tell. Hangs up once it is no longer
  /// `wanted`.
  QCoro::Task<Result<int>> streamCount(std::function<bool()> wanted = [] { return true; }) const;
  /// A portal's films or series, the newest first: to be stored, not to be shown. Fails for other
  /// sources.
  QCoro::Task<Result<PortalTitles>> stalkerTitles(MediaKind kind, QString categoryId,
                                                  int maxPages) const;
  /// The number of titles in a portal's category, and the newest of them; nothing for other
  /// sources.
  QCoro::Task<PortalFirstPage> stalkerFirstPage(MediaKind kind, QString categoryId) const;
  /// Writes a panel's list of a kind into a file as it stands, and gives its size. Fails for other
  /// sources. A failure leaves no file.
  QCoro::Task<Result<qint64>> downloadCatalogTo(MediaKind kind, QString path) const;
  /// The same titles, for a panel that doesn't give them as one list: to be stored, not to be
  /// shown.
  QCoro::Task<Result<CategoryTitles>> titlesByCategory(MediaKind kind) const;

  // Titles

  /// A panel's answer about a film; null when there is none.
  QCoro::Task<Result<Json>> vodInfo(QString id) const;
  /// The versions that a film has besides those on its card: a portal's may come as several files.
  /// A film without any is its own.
  QCoro::Task<Result<QList<MediaItem>>> filesOf(const MediaItem& film) const;
  QCoro::Task<Result<SeriesBundle>> seriesBundle(QString seriesId) const;
  QCoro::Task<Result<QList<Episode>>> seriesEpisodes(QString seriesId) const;

  /// Channels that were kept, the one to play first, under their ids of today. A portal tells these
  /// only when it lists its channels, which it does before it plays the first one.
  QCoro::Task<QList<MediaItem>> channelsToday(QList<MediaItem> channels) const;

  // Addresses: empty or none when there is none. Stored items, with few raw fields, are welcome.

  QCoro::Task<QString> playUrl(const MediaItem& item) const;
  QCoro::Task<QString> episodePlayUrl(const Episode& episode) const;
  QCoro::Task<std::optional<QString>> timeshiftPlayUrl(const MediaItem& channel,
                                                       const EpgProgram& program) const;
  /// See `Provider`. For an address of any source, without its headers.
  static std::optional<bool> hasNewAddress(const QString& refused);
  static QCoro::Task<bool> findNewAddress(QString refused);
  static QCoro::Task<bool> findLateAddress(QString refused);
  /// See `Provider`. It is known once an address has been made.
  int archiveStep(const MediaItem& channel) const;

  // Programmes

  /// A panel's next `count`. `ChannelGuide` also knows those of guide files.
  QCoro::Task<Result<QList<EpgProgram>>> epg(QString channelId, int count) const;
  /// A panel's, those of the past too.
  QCoro::Task<Result<QList<EpgProgram>>> archiveEpg(QString channelId) const;
  /// What a portal's archive holds: hands `show` all that is known so far after each day.
  QCoro::Task<> catchupPrograms(MediaItem channel, Provider::ProgramSink show) const;
  /// What a portal's archive holds for that moment.
  QCoro::Task<std::optional<EpgProgram>> archiveProgramAt(MediaItem channel, QDateTime time) const;
  QCoro::Task<Result<QList<GuideChannel>>> guideChannels() const;
  /// The guide that a playlist's header names; empty when there is none.
  QCoro::Task<Result<QString>> playlistGuideUrl() const;
  /// The same, or none where the playlist would have to be fetched for it.
  std::optional<QString> knownGuideUrl() const;

private:
  Source _source;
  std::shared_ptr<Provider> _client;
};

/// A shorter time limit around a question to a provider. The request itself runs on.
template <class T> QCoro::Task<Result<T>> within(Millis limit, QCoro::Task<Result<T>> task) {
  co_return (co_await withTimeout(std::move(task), limit)).value_or(Failure(Failure::Timeout));
}
