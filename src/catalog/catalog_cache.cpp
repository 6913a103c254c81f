#include "catalog/catalog_cache.h"

#include "base/files.h"
#include "base/worker.h"
#include "catalog/database/card_marks.h"
#include "catalog/database/catalog_request.h"

#include <QDir>
#include <QFileInfo>

namespace {

constexpr MediaKind storedKinds[] = {MediaKind::vod, MediaKind::series};

QString pathOf(const char* prefix, const QString& sourceId, MediaKind kind) {
  return Paths::data(u"%1_%2_%3.json"_qs.arg(prefix, Files::safeName(sourceId), kindName(kind)));
}

template <class T, class Write> Json arrayOf(const QList<T>& list, Write write) {
  Json array = Json::array();
  for (const T& each : list) array.push_back(std::invoke(write, each));
  return array;
}

Json toJson(const QList<MediaItem>& items) { return arrayOf(items, &MediaItem::toCache); }

Json toJson(const HomeSnapshot& home) {
  Json counts = Json::object();
  for (const auto& [id, count] : home.counts.asKeyValueRange()) counts[id.toStdString()] = count;
  Json rows = Json::object();
  for (const auto& [key, row] : home.rows.asKeyValueRange()) rows[key.toStdString()] = toJson(row);
  const auto category = [](const Category& c) { return Json{{"id", c.id}, {"name", c.name}}; };
  const auto saga = [](const HomeSagaEntry& entry) {
    return Json{{"t", entry.title}, {"n", entry.count}, {"items", toJson(entry.items)}};
  };
  return {{"v", 2},
          {"ts", Clock::nowMs()},
          {"cats", arrayOf(home.cats, category)},
          {"top", toJson(home.top)},
          {"latest", toJson(home.latest)},
          {"cinema", toJson(home.cinema)},
          {"sagas", arrayOf(home.sagas, saga)},
          {"counts", counts},
          {"rows", rows}};
}

std::optional<HomeSnapshot> snapshotIn(const Json& file) {
  bool wellFormed = file.is_object();
  // Reads the objects of a list. A list may be absent, but nothing else may stand in its place.
  const auto listOf = [&](const Json& array, auto read) {
    wellFormed = wellFormed && (array.is_array() || array.is_null());
    QList<decltype(read(array))> list;
    for (const Json& element : json::array(array))
      if (element.is_object()) list << read(element);
    return list;
  };
  const auto items = [&](const Json& array) { return listOf(array, MediaItem::fromCache); };
  const auto count = [](const Json& n) {
    return n.is_number() ? int(json::integer(n).value_or(0)) : 0;
  };
  const auto category = [](const Json& entry) {
    return Category{json::text(json::at(entry, "id")), json::text(json::at(entry, "name"), "?")};
  };
  const auto saga = [&](const Json& entry) {
    return HomeSagaEntry{json::text(json::at(entry, "t")), count(json::at(entry, "n")),
                         items(json::at(entry, "items"))};
  };

  HomeSnapshot home{.cats = listOf(json::at(file, "cats"), category),
                    .top = items(json::at(file, "top")),
                    .latest = items(json::at(file, "latest")),
                    .cinema = items(json::at(file, "cinema")),
                    .sagas = listOf(json::at(file, "sagas"), saga)};
  for (const auto& [id, cards] : json::object(json::at(file, "counts")).items())
    if (cards.is_number()) home.counts.insert(QString::fromStdString(id), count(cards));
  for (const auto& [key, row] : json::object(json::at(file, "rows")).items())
    if (row.is_array()) home.rows.insert(QString::fromStdString(key), items(row));
  return wellFormed ? std::optional(home) : std::nullopt;
}

void keepWhatIsSeen(HomeSnapshot& home, const Audience& audience) {
  home.cats = audience.permitted(home.cats);
  for (QList<MediaItem>* row : {&home.top, &home.latest, &home.cinema})
    *row = audience.visible(*row);
  for (QList<MediaItem>& row : home.rows) row = audience.visible(row);
  home.sagas.removeIf([&](const HomeSagaEntry& saga) {
    return !saga.items.isEmpty() && audience.visible(saga.items).isEmpty();
  });
  for (HomeSagaEntry& saga : home.sagas) saga.items = audience.visible(saga.items);
}

} // namespace

QCoro::Task<> CatalogCache::writeHome(QString sourceId, MediaKind kind, HomeSnapshot snapshot) {
  if (CatalogRequest::isRemoved(sourceId)) co_return;
  co_await inBackground([=, marks = CardMarks(sourceId).marks()] {
    const QByteArray text = json::bytes(marks.hideIn(toJson(snapshot)));
    std::ignore = Files::writeAtomic(pathOf("home", sourceId, kind), text);
  });
}

QCoro::Task<std::optional<HomeSnapshot>> CatalogCache::readHome(QString sourceId, MediaKind kind,
                                                                Audience audience) {
  return inBackground([=, marks = CardMarks(sourceId).marks()] {
    const QByteArray text = Files::read(pathOf("home", sourceId, kind)).valueOr({});
    auto home = snapshotIn(marks.fillIn(json::parse(text).value_or(Json())));
    if (home) keepWhatIsSeen(*home, audience.in(sourceId).knowing(kind, home->cats));
    return home;
  });
}

QString CatalogCache::legacyPath(const QString& sourceId, MediaKind kind) {
  return pathOf("catalog", sourceId, kind);
}

bool CatalogCache::hasAny(const QString& sourceId) { return lastRefresh(sourceId).has_value(); }

std::optional<QDateTime> CatalogCache::lastRefresh(const QString& sourceId) {
  std::optional<QDateTime> latest;
  for (const MediaKind kind : storedKinds)
    if (const QFileInfo file(legacyPath(sourceId, kind)); file.exists())
      latest = std::max(latest, std::optional(file.lastModified()));
  return latest;
}

void CatalogCache::remove(const QString& sourceId) {
  for (const MediaKind kind : storedKinds) {
    QFile::remove(pathOf("home", sourceId, kind));
    QFile::remove(legacyPath(sourceId, kind));
  }
}

int CatalogCache::clearAll() {
  QDir folder(Paths::data());
  const QStringList names = folder.entryList({"catalog_*.json", "home_*.json"}, QDir::Files);
  return int(
      std::ranges::count_if(names, [&](const QString& name) { return folder.remove(name); }));
}
