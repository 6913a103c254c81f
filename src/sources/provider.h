#pragma once

#include "base/waiting.h"
#include "media/epg_program.h"
#include "media/episode.h"
#include "media/media_item.h"
#include "sources/connection.h"

/// What a portal has listed page by page.
struct PortalTitles {
  QList<MediaItem> items{};
  /// Why some page didn't come; none for a whole list.
  std::optional<Failure> gap{};
};

/// What a portal answers about a category before its list is read.
struct PortalFirstPage {
  int total = -1; ///< How many titles the category has; -1 when the portal doesn't say.
  QList<MediaItem> newest{};
};

/// A panel's whole list of a kind, put together from those of its categories.
struct CategoryTitles {
  QList<MediaItem> items{};
  /// The categories whose lists didn't come.
  QSet<QString> missing{};
};

/// The client of one source: what panels, portals and playlists can be asked. What a kind of
/// provider doesn't offer has an empty answer here. `Catalog` tells what each question means.
///
/// A client is owned by a `shared_ptr`, and each of its tasks holds it: callers may let go of it at
/// any time. It belongs to the interface thread, and reads long answers elsewhere.
class Provider : public std::enable_shared_from_this<Provider> {
public:
  /// Takes the programmes found so far; false ends the search.
  using ProgramSink = std::function<bool(const QList<EpgProgram>&)>;

  /// Takes all channels.
  using ChannelSink = std::function<QCoro::Task<>(QList<MediaItem>)>;

  explicit Provider(Source source) : _source(std::move(source)) {}
  virtual ~Provider() = default;
  Q_DISABLE_COPY_MOVE(Provider)

  const Source& source() const { return _source; }

  virtual QCoro::Task<Connection> signIn() = 0;
  virtual QCoro::Task<Connection> testConnection() = 0;
  /// Whether the login holds now. One short question, which nothing in memory answers.
  virtual QCoro::Task<Connection> standing() { return signIn(); }
  /// The same without a question that would cost the household something.
  virtual QCoro::Task<Connection> lastStanding() { return standing(); }
  virtual QCoro::Task<std::optional<Json>> accountInfo() { co_return std::nullopt; }

  virtual QCoro::Task<Result<QList<Category>>> categories(MediaKind kind) = 0;
  virtual QCoro::Task<Result<QList<MediaItem>>> streams(MediaKind kind, QString categoryId) = 0;
  /// A portal mostly lists all channels, whatever it was asked for. `take` hears of each such list
  /// before anybody gets an id from it.
  virtual void whenAllAreListed(ChannelSink /*take*/) {}
  virtual QCoro::Task<Result<int>> streamCount(std::function<bool()> /*wanted*/) { co_return -1; }
  virtual QCoro::Task<Result<PortalTitles>> titles(MediaKind /*kind*/, QString /*categoryId*/,
                                                   int /*maxPages*/) {
    co_return Failure(Failure::Other, u"only a portal lists its titles page by page"_qs);
  }
  virtual QCoro::Task<PortalFirstPage> firstPage(MediaKind /*kind*/, QString /*categoryId*/) {
    co_return PortalFirstPage();
  }
  virtual QCoro::Task<Result<qint64>> downloadCatalogTo(MediaKind /*kind*/, QString /*path*/) {
    co_return Failure(Failure::Other, u"raw catalogue download is Xtream only"_qs);
  }
  virtual QCoro::Task<Result<CategoryTitles>> titlesByCategory(MediaKind /*kind*/) {
    co_return Failure(Failure::Other, u"only a panel lists its titles by category"_qs);
  }
  virtual QCoro::Task<Result<Json>> vodInfo(QString /*id*/) { co_return Json(); }
  virtual QCoro::Task<Result<SeriesBundle>> seriesBundle(QString /*seriesId*/) {
    co_return SeriesBundle();
  }

  virtual QCoro::Task<Result<QList<MediaItem>>> filesOf(MediaItem film) {
    co_return QList<MediaItem>{film};
  }

  /// The address as far as it is known without asking.
  virtual QString knownUrl(const MediaItem& /*item*/) const { return {}; }
  /// Has the channels listed if that is needed to play this one.
  virtual QCoro::Task<> findChannel(MediaItem /*channel*/) { co_return; }
  virtual QCoro::Task<QString> playUrl(MediaItem item) { co_return knownUrl(item); }
  virtual QCoro::Task<QString> episodePlayUrl(Episode /*episode*/) { co_return QString(); }

  /// Whether a stream has another address by now than the one that was refused, so that its address
  /// is to be asked for again. None where only the provider could tell.
  virtual std::optional<bool> hasNewAddress(const QString& /*refused*/) const { return false; }
  /// The same, with the provider's answer. It takes 10 s at most.
  virtual QCoro::Task<bool> findNewAddress(QString /*refused*/) { co_return false; }
  /// The same once an answer has come that took longer, and is on its way now.
  virtual QCoro::Task<bool> findLateAddress(QString /*refused*/) { co_return false; }

  virtual std::optional<QString> timeshiftUrl(const MediaItem& /*channel*/,
                                              const EpgProgram& /*program*/) const {
    return std::nullopt;
  }
  virtual QCoro::Task<std::optional<QString>> timeshiftPlayUrl(MediaItem channel,
                                                               EpgProgram program) {
    co_return timeshiftUrl(channel, program);
  }
  /// In steps of how many seconds the channel's archive can be asked for a begin, once it has been
  /// asked for one: what its address doesn't tell, the provider can't know. 0 where it gives only
  /// whole programmes.
  int archiveStep(const MediaItem& channel) const {
    const auto from = [&](qint64 second) {
      return timeshiftUrl(channel, {.start = QDateTime::fromSecsSinceEpoch(second),
                                    .end = QDateTime::fromSecsSinceEpoch(second + 3600)});
    };
    constexpr qint64 minute = 60;
    return !from(minute) ? 0 : from(minute) == from(minute + 1) ? 60 : 1;
  }

  virtual QCoro::Task<Result<QList<EpgProgram>>> shortEpg(QString /*channelId*/, int /*count*/) {
    co_return QList<EpgProgram>();
  }
  virtual QCoro::Task<Result<QList<EpgProgram>>> archiveEpg(QString /*channelId*/) {
    co_return QList<EpgProgram>();
  }
  virtual QCoro::Task<> archivePrograms(MediaItem /*channel*/, ProgramSink /*show*/) { co_return; }
  virtual QCoro::Task<std::optional<EpgProgram>> archiveProgramAt(MediaItem /*channel*/,
                                                                  QDateTime /*time*/) {
    co_return std::nullopt;
  }
  virtual QCoro::Task<Result<QString>> guideUrl() { co_return QString(); }
  /// The same, or none where only the provider could tell.
  virtual std::optional<QString> knownGuideUrl() const { return QString(); }

private:
  const Source _source;
};
