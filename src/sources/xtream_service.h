#pragma once

#include "base/address.h"
#include "base/http.h"
#include "base/retry_pauses.h"
#include "sources/provider.h"

#include <QTimeZone>

/// The client of an Xtream-Codes-style panel. It keeps nothing but the panel's time zone, and when
/// a kind had no titles.
class XtreamService : public Provider {
public:
  using Provider::Provider;

  QCoro::Task<Connection> signIn() override;
  QCoro::Task<Connection> testConnection() override;
  /// The panel's "user_info"; none when it gives none, for whatever reason.
  QCoro::Task<std::optional<Json>> accountInfo() override;
  /// What such a "user_info" says of the account.
  static Connection standingIn(const Json& account);

  QCoro::Task<Result<QList<Category>>> categories(MediaKind kind) override;
  QCoro::Task<Result<QList<MediaItem>>> streams(MediaKind kind, QString categoryId) override;
  QCoro::Task<Result<int>> streamCount(std::function<bool()> wanted) override;
  /// Copies a kind's whole list into a file as it arrives, and gives its size. A failure leaves no
  /// file.
  QCoro::Task<Result<qint64>> downloadCatalogTo(MediaKind kind, QString path) override;
  /// Without the fields that only the provider needs.
  QCoro::Task<Result<CategoryTitles>> titlesByCategory(MediaKind kind) override;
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
  /// The form of a channel's address that last opened on this server: the container "ts" or "m3u8",
  /// or `bareLive`. It is the setting "live_fmt|server".
  static QString livePreferredFormat(const QString& server);
  /// "SERVER/USER/PASSWORD/ID", without "/live/" and container.
  static constexpr QStringView bareLive = u"bare";

private:
  HttpRequest api(const Address::Query& parameters, Millis timeout) const;
  QString streamUrl(const QString& word, const QString& file) const;
  QCoro::Task<bool> listIsEmpty(MediaKind kind, QString categoryId = {});
  QCoro::Task<Result<QList<MediaItem>>> listStreams(MediaKind kind, QString categoryId);
  QCoro::Task<Result<QList<MediaItem>>> askStreams(MediaKind kind, QString categoryId);
  QCoro::Task<Result<Json>> account(Millis timeout);
  QCoro::Task<Result<QList<EpgProgram>>> askPrograms(HttpRequest request);

  std::optional<QTimeZone> _zone; ///< once the panel has answered; invalid when it tells none
  /// A kind that has categories but no titles. It isn't asked for them one by one at every visit.
  struct EmptyKind {
    Millis askAgainAt{};
    RetryPauses pauses{10min, 1h};
  };
  std::map<MediaKind, EmptyKind> _empty;
};
