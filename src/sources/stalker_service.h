#pragma once

#include "sources/stalker_archive.h"
#include "sources/stalker_rows.h"

/// The client of a Stalker-style portal: its lists, and the links that it makes on request.
class StalkerService : public Provider {
public:
  using Provider::Provider;

  QCoro::Task<Connection> signIn() override;
  QCoro::Task<Connection> testConnection() override;
  QCoro::Task<Connection> standing() override;

  QCoro::Task<Result<QList<Category>>> categories(MediaKind kind) override;
  /// Films and series: only the newest.
  QCoro::Task<Result<QList<MediaItem>>> streams(MediaKind kind, QString categoryId) override;
  void whenAllAreListed(ChannelSink take) override { _takeAllChannels = std::move(take); }
  /// Films or series, the newest first. Among the films there may be series.
  QCoro::Task<Result<PortalTitles>> titles(MediaKind kind, QString categoryId,
                                           int maxPages) override;
  QCoro::Task<PortalFirstPage> firstPage(MediaKind kind, QString categoryId) override;
  QCoro::Task<Result<SeriesBundle>> seriesBundle(QString seriesId) override;
  /// The same for a series as the lists have it: some portals answer nothing about an id.
  QCoro::Task<Result<SeriesBundle>> listedSeries(MediaItem series);

  /// A film without files is its own.
  QCoro::Task<Result<QList<MediaItem>>> filesOf(MediaItem film) override;

  QCoro::Task<> findChannel(MediaItem channel) override;
  QCoro::Task<QString> playUrl(MediaItem item) override;
  QCoro::Task<QString> episodePlayUrl(Episode episode) override;

  QCoro::Task<> archivePrograms(MediaItem channel, ProgramSink show) override;
  /// These two give none for a channel without archive, and after 30 s.
  QCoro::Task<std::optional<EpgProgram>> archiveProgramAt(MediaItem channel,
                                                          QDateTime time) override;
  QCoro::Task<std::optional<QString>> timeshiftPlayUrl(MediaItem channel,
                                                       EpgProgram program) override;

private:
  using Asker = StalkerSession::Asker;
  using TakeRows = std::function<void(const Json& rows)>;

  QCoro::Task<Connection> lookForContent();
  QCoro::Task<Result<QList<MediaItem>>> channels(QString categoryId);
  QCoro::Task<Result<Json>> pagedChannelRows(QString categoryId);
  QCoro::Task<Result<PortalTitles>> readTitles(MediaKind kind, QString categoryId, int maxPages,
                                               Asker asker = Asker::Viewer);
  /// Hands on the pages of a list in their order; `query` has the "p" that they are asked by.
  /// Tells why one didn't come; none for a whole list.
  QCoro::Task<std::optional<Failure>> readPages(Address::Query query, int maxPages, TakeRows take,
                                                Asker asker = Asker::Viewer);
  /// What lies below a title, a season or an episode, in the words of `StalkerRows::filesBelow`:
  /// the rows that say they are a `part`. They come whole or not at all.
  QCoro::Task<Result<Json>> partsOf(QString place, const char* part);
  QCoro::Task<Result<SeriesBundle>> seriesWithFiles(QString seriesId, QString place);
  QCoro::Task<StalkerRows::Stream> streamOf(MediaItem item);
  QCoro::Task<QString> createLink(QString type, Address::Query what);
  template <class T> QCoro::Task<std::optional<T>> bounded(QCoro::Task<std::optional<T>> task);

  const QString _address = StalkerSession::stalkerBase(source().url);
  StalkerSession _session{source()};
  StalkerArchive _archive{_session};
  /// By item id, for each kind: portals number channels, films and series apart.
  std::array<QHash<QString, StalkerRows::Stream>, 3> _streams;
  bool _knowsAllChannels = false;
  bool _listsChannelsByPage = false;
  SingleFlight<Result<QList<MediaItem>>> _learningChannels;
  ChannelSink _takeAllChannels = [](auto) -> QCoro::Task<> { co_return; };
};
