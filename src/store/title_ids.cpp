#include "store/title_ids.h"

#include "media/catalog_keys.h"
#include "media/episode_item.h"
#include "media/quality.h"
#include "store/personal/keys.h"
#include "store/storage/stored_json.h"

namespace {

constexpr size_t mostNoted = 5000;
constexpr MediaKind kinds[] = {MediaKind::live, MediaKind::vod, MediaKind::series};

QString keyOf(const QString& sourceId) { return Keys::of(Keys::titleIds, sourceId); }

std::optional<EpisodeItem::EpisodeId> episodeIn(MediaKind kind, const QString& id) {
  return kind == MediaKind::series ? EpisodeItem::split(id) : std::nullopt;
}

/// Its name as it is written, and of a channel its category, which tells it from its namesakes in
/// other countries.
Json noteOf(const MediaItem& item) {
  QString written = item.writtenName();
  if (item.kind == MediaKind::live)
    return item.categoryId.isEmpty() ? Json(written.toStdString())
                                     : Json{written.toStdString(), item.categoryId.toStdString()};
  const QString year = Quality::yearOf(item);
  if (!written.contains(year)) written += u" (%1)"_qs.arg(year);
  return written.toStdString();
}

} // namespace

QString TitleIds::apartId(MediaKind kind, const QString& id, const QString& name) {
  const auto episode = episodeIn(kind, id);
  const QString title = episode ? episode->series : id;
  const QString apart =
      plainId(title) + u'\'' + normTitle(Quality::cleanTitle(EpisodeItem::seriesName(name)));
  return episode ? apart + u'_' + episode->episode : apart;
}

QString TitleIds::plainId(const QString& keptId) {
  if (!keptId.contains(u'\'')) return keptId;
  QStringList parts = keptId.split(u'_');
  for (QString& part : parts) part = part.section(u'\'', 0, 0);
  return parts.join(u'_');
}

QString TitleIds::today(const QString& sourceId, MediaKind kind, const QString& keptId) const {
  const Ids& moved = this->moved(sourceId, kind);
  if (moved.isEmpty()) return plainId(keptId);
  const QString known = moved.value(keptId);
  const auto episode = episodeIn(kind, keptId);
  if (!episode) return known.isEmpty() ? plainId(keptId) : known;
  const QString series = today(sourceId, kind, episode->series);
  if (!known.isEmpty() && EpisodeItem::seriesOf(known) == series) return known;
  return series == plainId(episode->series) ? plainId(keptId)
                                            : series + u'_' + idOfNone(episode->episode);
}

MediaItem TitleIds::today(const QString& sourceId, MediaItem kept) const {
  kept.id = today(sourceId, kept.kind, kept.id);
  return kept;
}

QStringList TitleIds::keptIds(const QString& sourceId, MediaKind kind, const QString& id) const {
  QStringList ids = knownIds(sourceId, kind, id);
  // Another device may have met it in today's list.
  if (!ids.contains(id) && !isTaken(sourceId, kind, id)) ids << id;
  return ids.isEmpty() ? QStringList{apartId(kind, id, {})} : ids;
}

QStringList TitleIds::idsOnAllDevices(const QString& sourceId, const MediaItem& title) const {
  QStringList ids = keptIds(sourceId, title.kind, title.id);
  if (title.name.isEmpty()) return ids;
  // A device that keeps another title under one of them, or under today's, has set this one apart.
  for (const QString& id : ids + QStringList{title.id}) ids << apartId(title.kind, id, title.name);
  ids.removeOne(apartId(title.kind, title.id, {}));
  ids.removeDuplicates();
  return ids;
}

/// None for a title that is only kept under its own id, or not at all.
QStringList TitleIds::knownIds(const QString& sourceId, MediaKind kind, const QString& id) const {
  if (moved(sourceId, kind).isEmpty()) return {};
  QStringList ids = bookOf(sourceId).kept.at(kind).values(id);
  // The first is the one to store it under: not one that only an episode of it has brought.
  std::ranges::sort(ids, {}, [](const QString& id) { return std::pair(plainId(id) != id, id); });
  const auto episode = episodeIn(kind, id);
  if (!episode) return ids;
  const QString number = episode->episode.sliced(episode->episode.startsWith(u'~'));
  for (const QString& series : knownIds(sourceId, kind, episode->series)) {
    const QString keptId = series + u'_' + number;
    if (!ids.contains(keptId) && today(sourceId, kind, keptId) == id) ids << keptId;
  }
  return ids;
}

QString TitleIds::keptIdFor(const QString& sourceId, MediaKind kind, const QString& id,
                            const QString& name) {
  const QString known = keptIds(sourceId, kind, id).first();
  if (known != apartId(kind, id, {})) return known;
  const QString apart = apartId(kind, id, name);
  const auto episode = episodeIn(kind, id);
  // The other episodes go with their series: somebody may keep hundreds at once.
  if (episode && isTaken(sourceId, kind, episode->series))
    learn(sourceId, kind, {{EpisodeItem::seriesOf(apart), episode->series}});
  else
    learn(sourceId, kind, {{apart, id}});
  return apart;
}

MediaItem TitleIds::toKeep(const QString& sourceId, MediaItem title) {
  title.id = keptIdFor(sourceId, title.kind, title.id, title.name);
  return title;
}

const TitleIds::Ids& TitleIds::moved(const QString& sourceId, MediaKind kind) const {
  return bookOf(sourceId).today.at(kind);
}

void TitleIds::learn(const QString& sourceId, MediaKind kind, const Ids& today) {
  Ids all = moved(sourceId, kind);
  all.insert(today);
  QHash<QString, int> counts;
  for (const QString& id : std::as_const(all)) ++counts[id];
  // Where a title is kept under two ids, both must be known: it is removed under both.
  all.removeIf([&](Ids::iterator entry) {
    return entry.key() == entry.value() && counts[entry.value()] == 1;
  });
  if (all == moved(sourceId, kind)) return;
  Json stored = Json::object();
  QStringList ids = all.keys();
  std::ranges::sort(ids);
  for (const QString& id : std::as_const(ids)) Stored::append(stored, id, all.value(id));
  const Json book = _prefs.json(keyOf(sourceId));
  _prefs.setJsonOrRemove(
      keyOf(sourceId), Stored::with(book, u"moved"_qs,
                                    Stored::with(json::at(book, "moved"), kindName(kind), stored)));
  ++_revision;
}

void TitleIds::noteNames(const QString& sourceId, const QList<MediaItem>& items) {
  if (items.isEmpty()) return;
  std::map<MediaKind, QMap<QString, Json>> notes;
  for (const MediaItem& item : items)
    notes[item.kind].insert(keptIdFor(sourceId, item.kind, item.id, item.name), noteOf(item));
  const Json before = _prefs.json(keyOf(sourceId));
  Json all = json::object(json::at(before, "names"));
  for (auto& [kind, noted] : notes) {
    Json ofKind = Json::object();
    for (const auto& [text, note] : json::object(json::at(all, kindName(kind))).items()) {
      const QString id = QString::fromStdString(text);
      if (noted.value(id, note) != note) continue;
      noted.remove(id);
      Stored::append(ofKind, id, note);
    }
    for (const auto& [id, note] : noted.asKeyValueRange()) Stored::append(ofKind, id, note);
    while (ofKind.size() > mostNoted) ofKind.erase(ofKind.begin());
    all = Stored::with(all, kindName(kind), ofKind);
  }
  if (all != json::object(json::at(before, "names")))
    _prefs.setJson(keyOf(sourceId), Stored::with(before, u"names"_qs, all));
}

QList<MediaItem> TitleIds::namedIn(const Json& book, MediaKind kind) {
  QList<MediaItem> items;
  for (const auto& [id, note] :
       json::object(json::at(json::at(book, "names"), kindName(kind))).items()) {
    const bool hasCategory = note.is_array() && note.size() > 1;
    items << MediaItem{.kind = kind,
                       .id = QString::fromStdString(id),
                       .name = json::text(hasCategory ? note[0] : note),
                       .categoryId = hasCategory ? json::text(note[1]) : QString()};
  }
  return items;
}

const TitleIds::Book& TitleIds::bookOf(const QString& sourceId) const {
  Book& book = _books[sourceId];
  const quint64 revision = _prefs.revision(keyOf(sourceId));
  if (!book.today.empty() && book.revision == revision) return book;
  book = {.revision = revision};
  const Json stored = _prefs.json(keyOf(sourceId));
  for (const MediaKind kind : kinds) {
    Ids& today = book.today[kind];
    auto& kept = book.kept[kind];
    for (const auto& [keptId, id] :
         json::object(json::at(json::at(stored, "moved"), kindName(kind))).items()) {
      today.insert(QString::fromStdString(keptId), json::text(id));
      kept.insert(json::text(id), QString::fromStdString(keptId));
    }
  }
  return book;
}

/// Under that id another title is kept.
bool TitleIds::isTaken(const QString& sourceId, MediaKind kind, const QString& id) const {
  const Ids& moved = this->moved(sourceId, kind);
  const auto episode = episodeIn(kind, id);
  return moved.value(id, id) != id ||
         (episode && moved.value(episode->series, episode->series) != episode->series);
}
