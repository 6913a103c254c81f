#pragma once

#include "base/address.h"
#include "base/http.h"
#include "sources/provider.h"

#include <QTimeZone>

/// The client of an Xtream-Codes-style panel. It keeps nothing but the panel's time zone.
class XtreamService : public Provider {
public:
  using Provider::Provider;

  QCoro::Task<Connection> signIn() override;
  QCoro::Task<Connection> testConnection() override;
  /// The panel's "user_info"; none when it gives none, for whatever reason.
  QCoro::Task<std::optional<Json>> accountInfo() override;

  QCoro::Task<Result<QList<Category>>> categories(MediaKind kind) override;
  QCoro::Task<Result<QList<MediaItem>>> streams(MediaKind kind, QString categoryId) override;
  QCoro::Task<Result<int>> streamCount(std::function<bool()> wanted) override;
  /// Copies a kind's whole list into a file as it arrives, and gives its size. A failure leaves no
  /// file.
  QCoro::Task<Result<qint64>> downloadCatalogTo(MediaKind kind, QString path) override;
  /// Asks for a kind's whole list, for readers that take it piece by piece.
  HttpRequest listRequest(MediaKind kind, const QString& categoryId = {}) const;

  QCoro::Task<Result<SeriesBundle>> seriesBundle(QString seriesId) override;
  /// Null when the panel knows nothing of the film.
  QCoro::Task<Result<Json>> vodInfo(QString id) override;
  /// Reads all the shapes in which panels send them.
  static QList<Episode> parseEpisodes(const Json& seriesInfo);

  QCoro::Task<Result<QList<EpgProgram>>> shortEpg(QString channelId, int count) override;
  QCoro::Task<Result<QList<EpgProgram>>> archiveEpg(QString channelId) override;

  QString knownUrl(const MediaItem& item) const override;
  QCoro::Task<QString> episodePlayUrl(Episode episode) override;
  std::optional<QString> timeshiftUrl(const MediaItem& channel,
                                      const EpgProgram& program) const override;
  /// Learns the panel's time zone first, in which it wants the start.
  QCoro::Task<std::optional<QString>> timeshiftPlayUrl(MediaItem channel,
                                                       EpgProgram program) override;
  /// The container that last opened on this server, "ts" or "m3u8": the setting "live_fmt|server".
  static QString livePreferredFormat(const QString& server);

private:
  HttpRequest api(const Address::Query& parameters, Millis timeout) const;
  QString streamUrl(const QString& word, const QString& file) const;
  QCoro::Task<bool> listIsEmpty(MediaKind kind);
  QCoro::Task<Result<Json>> account(Millis timeout);

  std::optional<QTimeZone> _zone; ///< once the panel has answered; invalid when it tells none
};
