#include "catalog/catalog.h"

#include "base/worker.h"
#include "catalog/catalog_db.h"
#include "catalog/kept_ids.h"
#include "media/catalog_keys.h"
#include "media/episode_numbering.h"
#include "media/quality.h"
#include "sources/m3u_service.h"
#include "sources/stalker_service.h"
#include "sources/xtream_service.h"
#include "store/store.h"

// After its first wait a coroutine here touches only its own variables: the facade may be gone.

namespace {

QHash<QString, std::shared_ptr<Provider>>& clientsBySourceId() {
  static auto& clients = *new QHash<QString, std::shared_ptr<Provider>>;
  return clients;
}

std::shared_ptr<Provider> newClient(const Source& source) {
  switch (source.type) {
  case SourceType::m3u: return std::make_shared<M3uService>(source);
  case SourceType::stalker: break;
  case SourceType::xtream: return std::make_shared<XtreamService>(source);
  }
  const auto portal = std::make_shared<StalkerService>(source);
  portal->whenAllAreListed([source](QList<MediaItem> listed) {
    return KeptIds::followChannels(source, std::move(listed), true);
  });
  return portal;
}

/// A form that is corrected and sent again keeps its id, and must not get the old login's client.
std::shared_ptr<Provider> clientOf(const Source& source) {
  const auto login = [](const Source& of) {
    return std::tie(of.type, of.url, of.user, of.pass, of.mac);
  };
  auto& client = clientsBySourceId()[source.id];
  if (!client || login(client->source()) != login(source)) client = newClient(source);
  return client;
}

/// Those of `kept` that are `listed`, as they stand there.
QList<MediaItem> asListed(const QList<MediaItem>& kept, const QList<MediaItem>& listed) {
  QHash<QString, const MediaItem*> byId;
  for (const MediaItem& channel : kept) byId.insert(channel.id, nullptr);
  for (const MediaItem& channel : listed)
    for (const QString& id : QStringList{channel.id} + channel.keptIds())
      if (const auto found = byId.find(id); found != byId.end()) *found = &channel;
  QList<MediaItem> channels;
  for (const MediaItem& channel : kept)
    if (const MediaItem* now = byId.value(channel.id)) channels << *now;
  return channels;
}

QCoro::Task<Result<QList<MediaItem>>> findListed(std::shared_ptr<Provider> client,
                                                 QList<MediaItem> kept) {
  // A panel's whole list is long, and most channels are where they were.
  QSet<QString> places;
  if (client->source().describesTitles())
    for (const MediaItem& channel : std::as_const(kept)) places << channel.categoryId;
  QList<MediaItem> listed;
  for (const QString& place : std::as_const(places))
    listed += (co_await client->streams(MediaKind::live, place)).valueOr({});
  if (const auto found = asListed(kept, listed); found.size() == kept.size()) co_return found;

  const auto whole = co_await client->streams(MediaKind::live, {});
  if (!whole) co_return whole.failure();
  co_return co_await inBackground([kept, whole = *whole] { return asListed(kept, whole); });
}

QCoro::Task<Result<SeriesBundle>> portalSeries(std::shared_ptr<StalkerService> portal,
                                               QString seriesId) {
  MediaItem series{.kind = MediaKind::series, .id = seriesId};
  const auto card = co_await CatalogDb::groupOf(portal->source().id, Audience::unrestricted(),
                                                seriesId, MediaKind::series);
  for (const MediaItem& version : card ? card->versions : QList<MediaItem>())
    if (version.id == seriesId) series = version;
  co_return co_await portal->listedSeries(series);
}

/// A panel's titles may name categories that it doesn't list, and those for adults are listed for
/// nobody. As nobody can hide these, they show nothing that is hidden.
void dropHidden(QList<MediaItem>& items, const QSet<QString>& hidden,
                const QList<Category>& listed) {
  QSet<QString> shown;
  for (const Category& category : Audience::unrestricted().permitted(listed))
    if (!hidden.contains(category.id)) shown << category.id;
  items.removeIf([&](const MediaItem& item) {
    const QStringList all = item.otherCategoryIds() << item.categoryId;
    const auto isIn = [&](const QSet<QString>& ids) {
      return std::ranges::any_of(all, [&](const QString& id) { return ids.contains(id); });
    };
    return isIn(hidden) && !isIn(shown);
  });
}

bool hasFurtherCategories(const MediaItem& item) { return !item.otherCategoryIds().isEmpty(); }

QList<Category> fromCache(const Json& list) {
  QList<Category> categories;
  for (const Json& row : list) {
    const Category category = Category::of(json::at(row, "id"), json::at(row, "name"));
    // Earlier versions kept a portal's own "all".
    if (row.is_object() && category.id != u"*") categories.append(category);
  }
  return categories;
}

Json toCache(const QList<Category>& categories) {
  Json list = Json::array();
  for (const Category& category : categories)
    list.push_back({{"id", category.id}, {"name", category.name}});
  return list;
}

/// A panel's rows are wide, and a card needs little of them.
void dropUnusedFields(VariantGroup& card) {
  card.item.raw.keepOnly(cardFields);
  for (MediaItem& version : card.versions) version.raw.keepOnly(cardFields);
}

} // namespace

Catalog::Catalog(const Source& source) : _source(source), _client(clientOf(source)) {}

void Catalog::forget(const QString& sourceId) { clientsBySourceId().remove(sourceId); }

QCoro::Task<Connection> Catalog::signIn() const { return _client->signIn(); }

QCoro::Task<bool> Catalog::authenticate() const {
  co_return co_await signIn() == Connection::Works;
}

QCoro::Task<Connection> Catalog::testConnection() const { return _client->testConnection(); }

QCoro::Task<Connection> Catalog::standing() const {
  co_return (co_await withTimeout(_client->standing(), 12s)).value_or(Connection::NoAnswer);
}

QCoro::Task<Connection> Catalog::lastStanding() const {
  co_return (co_await withTimeout(_client->lastStanding(), 12s)).value_or(Connection::NoAnswer);
}

QCoro::Task<std::optional<Json>> Catalog::accountInfo() const { return _client->accountInfo(); }

QCoro::Task<Result<QList<Category>>> Catalog::categories(MediaKind kind) const {
  const QString sourceId = _source.id;
  auto listed = co_await _client->categories(kind);
  // A panel that is down gives an empty list, too: what is known is worth more than that.
  if (kind == MediaKind::live && listed && !listed->isEmpty() &&
      Store::get().sources().byId(sourceId))
    detach(Store::get().cache().write(InfoCache::keyOf(InfoCache::LiveCategories, sourceId),
                                      toCache(*listed)));
  co_return listed;
}

QCoro::Task<QList<Category>> Catalog::lastLiveCategories() const {
  const auto cached = co_await Store::get().cache().readList(
      InfoCache::keyOf(InfoCache::LiveCategories, _source.id));
  co_return cached ? fromCache(*cached) : QList<Category>();
}

QCoro::Task<Result<Audience>> Catalog::informed(Audience audience, MediaKind kind) const {
  audience = audience.in(_source.id);
  if (!audience.needsCategories(kind)) co_return audience;
  const auto listed = co_await categories(kind);
  if (!listed) co_return listed.failure();
  co_return audience.knowing(kind, *listed);
}

QCoro::Task<Result<QList<MediaItem>>> Catalog::listedNow(QList<MediaItem> kept) const {
  return findListed(_client, std::move(kept));
}

QCoro::Task<Result<QList<MediaItem>>> Catalog::keptChannels(Audience audience,
                                                            QList<MediaItem> kept) const {
  const auto client = _client;
  // For all others the category doesn't decide whether a channel is shown.
  if (!audience.isRestricted() || kept.isEmpty()) co_return kept;
  const auto viewer = co_await informed(audience.includingHidden(), MediaKind::live);
  if (!viewer) co_return viewer.failure();
  const auto listed = co_await findListed(client, kept);
  if (!listed) co_return listed.failure();
  co_return viewer->permitted(*listed);
}

QCoro::Task<Result<QList<MediaItem>>> Catalog::streams(MediaKind kind, Audience audience,
                                                       QString categoryId) const {
  const auto client = _client;
  Audience viewer = (categoryId.isEmpty() ? audience : audience.includingHidden()).in(_source.id);
  const bool isToLearn = viewer.needsCategories(kind);
  // Beside the titles, and so before it is known whether a panel's are in several.
  std::optional<QCoro::Task<Result<QList<Category>>>> asked;
  if (isToLearn || (_source.describesTitles() && !viewer.hiddenCategoryIds(kind).isEmpty()))
    asked = categories(kind);
  auto titles = client->streams(kind, categoryId);
  Result<QList<Category>> listed;
  if (isToLearn) {
    listed = co_await *asked;
    if (!listed) co_return listed.failure();
    viewer = viewer.knowing(kind, *listed);
  }
  auto items = co_await titles;
  if (items && kind == MediaKind::live && client->source().describesTitles())
    detach(KeptIds::followChannels(client->source(), *items, categoryId.isEmpty()));
  if (!items || (!viewer.isRestricted() && viewer.hiddenCategoryIds(kind).isEmpty()))
    co_return items;
  const bool hadAny = !items->isEmpty();
  if (asked && !isToLearn && std::ranges::any_of(std::as_const(*items), hasFurtherCategories))
    listed = co_await *asked;
  auto seen = co_await inBackground([=, all = std::move(*items)]() mutable {
    all = viewer.permitted(std::move(all));
    dropHidden(all, viewer.hiddenCategoryIds(kind), listed.valueOr({}));
    return std::move(all);
  });
  if (hadAny && seen.isEmpty() && viewer.isRestricted()) {
    // Without a single category nobody can tell what is for whom.
    if (!isToLearn) listed = co_await client->categories(kind);
    if (listed && listed->isEmpty())
      co_return Failure(Failure::Server, u"the list of categories is empty"_qs);
  }
  co_return seen;
}

QCoro::Task<Result<QList<VariantGroup>>> Catalog::catalogGroups(MediaKind kind) const {
  const bool hasWideRows = _source.describesTitles();
  auto items = co_await streams(kind, Audience::unrestricted());
  if (!items) co_return items.failure();
  co_return co_await inBackground([items = std::move(*items), hasWideRows]() mutable {
    auto cards = Quality::dedupe(std::move(items));
    if (hasWideRows) std::ranges::for_each(cards, dropUnusedFields);
    return cards;
  });
}

QCoro::Task<Result<int>> Catalog::streamCount(std::function<bool()> wanted) const {
  return _client->streamCount(std::move(wanted));
}

QCoro::Task<Result<PortalTitles>> Catalog::stalkerTitles(MediaKind kind, QString categoryId,
                                                         int maxPages) const {
  return _client->titles(kind, categoryId, maxPages);
}

QCoro::Task<PortalFirstPage> Catalog::stalkerFirstPage(MediaKind kind, QString categoryId) const {
  return _client->firstPage(kind, categoryId);
}

QCoro::Task<Result<qint64>> Catalog::downloadCatalogTo(MediaKind kind, QString path) const {
  return _client->downloadCatalogTo(kind, path);
}

QCoro::Task<Result<CategoryTitles>> Catalog::titlesByCategory(MediaKind kind) const {
  return _client->titlesByCategory(kind);
}

QCoro::Task<Result<Json>> Catalog::vodInfo(QString id) const { return _client->vodInfo(id); }

QCoro::Task<Result<QList<MediaItem>>> Catalog::filesOf(const MediaItem& film) const {
  return _client->filesOf(film);
}

QCoro::Task<Result<SeriesBundle>> Catalog::seriesBundle(QString seriesId) const {
  const Source source = _source;
  const auto portal = std::dynamic_pointer_cast<StalkerService>(_client);
  auto series =
      co_await (portal ? portalSeries(portal, seriesId) : _client->seriesBundle(seriesId));
  if (!series) co_return series;
  numberEpisodes(series->episodes);
  co_await KeptIds::followEpisodes(source, seriesId, series->episodes);
  co_return series;
}

QCoro::Task<Result<QList<Episode>>> Catalog::seriesEpisodes(QString seriesId) const {
  const auto series = co_await seriesBundle(seriesId);
  if (!series) co_return series.failure();
  co_return series->episodes;
}

QCoro::Task<QList<MediaItem>> Catalog::channelsToday(QList<MediaItem> channels) const {
  if (!_source.linksWorkOnce() || channels.isEmpty()) co_return channels;
  const QString sourceId = _source.id;
  TitleIds& ids = Store::get().titleIds();
  const quint64 before = ids.revision();
  QStringList keptIds;
  for (const MediaItem& channel : std::as_const(channels))
    keptIds << ids.keptIds(sourceId, MediaKind::live, channel.id).first();
  co_await _client->findChannel(channels.first());
  if (ids.revision() == before) co_return channels;
  for (qsizetype i = 0; i < channels.size(); ++i)
    channels[i].id = ids.today(sourceId, MediaKind::live, keptIds[i]);
  co_return channels;
}

QCoro::Task<QString> Catalog::playUrl(const MediaItem& item) const {
  return _client->playUrl(item);
}

QCoro::Task<QString> Catalog::episodePlayUrl(const Episode& episode) const {
  return _client->episodePlayUrl(episode);
}

QCoro::Task<std::optional<QString>> Catalog::timeshiftPlayUrl(const MediaItem& channel,
                                                              const EpgProgram& program) const {
  return _client->timeshiftPlayUrl(channel, program);
}

std::optional<bool> Catalog::hasNewAddress(const QString& refused) {
  std::optional<bool> known = false;
  for (const auto& client : std::as_const(clientsBySourceId())) {
    const auto answer = client->hasNewAddress(refused);
    if (answer.value_or(false)) return true;
    if (!answer) known.reset();
  }
  return known;
}

QCoro::Task<bool> Catalog::findNewAddress(QString refused) {
  const auto clients = clientsBySourceId().values();
  for (const auto& client : clients)
    if (co_await client->findNewAddress(refused)) co_return true;
  co_return false;
}

QCoro::Task<bool> Catalog::findLateAddress(QString refused) {
  const auto clients = clientsBySourceId().values();
  for (const auto& client : clients)
    if (co_await client->findLateAddress(refused)) co_return true;
  co_return false;
}

int Catalog::archiveStep(const MediaItem& channel) const { return _client->archiveStep(channel); }

QCoro::Task<Result<QList<EpgProgram>>> Catalog::epg(QString channelId, int count) const {
  return _client->shortEpg(channelId, count);
}

QCoro::Task<Result<QList<EpgProgram>>> Catalog::archiveEpg(QString channelId) const {
  return _client->archiveEpg(channelId);
}

QCoro::Task<> Catalog::catchupPrograms(MediaItem channel, Provider::ProgramSink show) const {
  return _client->archivePrograms(channel, show);
}

QCoro::Task<std::optional<EpgProgram>> Catalog::archiveProgramAt(MediaItem channel,
                                                                 QDateTime time) const {
  return _client->archiveProgramAt(channel, time);
}

QCoro::Task<Result<QList<GuideChannel>>> Catalog::guideChannels() const {
  auto items = co_await streams(MediaKind::live, Audience::unrestricted());
  if (!items) co_return items.failure();
  co_return co_await inBackground([whole = std::move(*items)]() mutable {
    const QList<MediaItem> items = std::move(whole);
    QList<GuideChannel> channels;
    for (const MediaItem& item : items)
      channels +=
          GuideChannel{item.id, item.name, item.raw.firstText({"epg_channel_id", "tvg-id"})};
    return channels;
  });
}

QCoro::Task<Result<QString>> Catalog::playlistGuideUrl() const { return _client->guideUrl(); }

std::optional<QString> Catalog::knownGuideUrl() const { return _client->knownGuideUrl(); }
