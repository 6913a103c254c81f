#pragma once

#include "sources/m3u_parser.h"
#include "sources/provider.h"

/// The client of a playlist. It downloads it once, whoever asks, and answers from memory. Where the
/// addresses end with each new list, one that is refused has it downloaded again.
class M3uService : public Provider {
public:
  using Playlist = std::shared_ptr<const M3uCatalog>;
  using Provider::Provider;

  /// Where `M3uIds` are kept for a source.
  static QString idsFile(const QString& sourceId);

  /// After a failure the next call downloads again.
  QCoro::Task<Result<Playlist>> load();

  QCoro::Task<Connection> signIn() override;
  QCoro::Task<Connection> testConnection() override;
  QCoro::Task<Connection> standing() override;
  QCoro::Task<Connection> lastStanding() override;

  QCoro::Task<Result<QList<Category>>> categories(MediaKind kind) override;
  QCoro::Task<Result<QList<MediaItem>>> streams(MediaKind kind, QString categoryId) override;
  QCoro::Task<Result<int>> streamCount(std::function<bool()> wanted) override;

  QCoro::Task<Result<SeriesBundle>> seriesBundle(QString seriesId) override;
  QCoro::Task<QString> episodePlayUrl(Episode episode) override;
  QString knownUrl(const MediaItem& item) const override;
  QCoro::Task<QString> playUrl(MediaItem item) override;
  std::optional<bool> hasNewAddress(const QString& refused) const override;
  QCoro::Task<bool> findNewAddress(QString refused) override;
  QCoro::Task<bool> findLateAddress(QString refused) override;
  std::optional<QString> timeshiftUrl(const MediaItem& channel,
                                      const EpgProgram& program) const override;
  QCoro::Task<std::optional<QString>> timeshiftPlayUrl(MediaItem channel,
                                                       EpgProgram program) override;
  QCoro::Task<Result<QString>> guideUrl() override;
  std::optional<QString> knownGuideUrl() const override;

private:
  /// A link is address and login in one, so either may be what a 401 means.
  static Connection standingOfLink(const Failure& failure);

  /// The entry that an address was made of, and its own address then.
  struct Origin {
    QString entryId;
    QString url;
  };

  QCoro::Task<Result<Playlist>> download();
  M3uCatalog::Entry entryOf(const MediaItem& item) const;
  /// Remembers what the address was made of.
  QString handOut(const MediaItem& item, const QString& address);
  bool isRenewalDue() const;

  Playlist _playlist;
  SingleFlight<Result<Playlist>> _loading;
  QHash<QString, Origin> _handedOut; ///< by the address without its headers
  std::optional<Millis> _renewedAt;  ///< the latest try to, for a refused address
  bool _isRenewed = false;           ///< that has succeeded
  Connection _lastStanding = Connection::Works;
  Millis _standingToldAt{};
};
