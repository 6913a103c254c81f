#include "store/personal/seen_marks.h"

#include "media/episode_item.h"
#include "media/episode_number.h"
#include "store/storage/stored_json.h"

namespace {

std::string nameOf(MediaKind kind) { return kindName(kind).toStdString(); }

/// In seconds.
qint64 timeIn(const Json& mark) {
  return Stored::whole(mark.is_array() && !mark.empty() ? mark[0] : mark).value_or(0);
}

QString titleIn(const Json& mark) {
  return mark.is_array() && mark.size() > 1 ? json::text(mark[1]) : QString();
}

/// As its provider writes it: "|FR| Dark 4K — S1E3".
QString nameToKeep(const MediaItem& title) {
  const auto number = EpisodeNumber::in(title.name);
  if (title.kind != MediaKind::series || !number) return title.datedTitle();
  const QString written = title.raw.text("_written");
  const QString series = written.isEmpty() ? EpisodeItem::seriesName(title.datedTitle()) : written;
  return series + u" — "_qs + number->label();
}

Json markOf(qint64 seconds, const QString& title) {
  return title.isEmpty() ? Json(seconds) : Json{seconds, title.toStdString()};
}

} // namespace

SeenMarks::SeenMarks(Json stored) {
  if (stored.is_object()) {
    _marks = std::move(stored);
  } else {
    for (const QString& id : json::texts(stored)) add({.kind = MediaKind::series, .id = id}, 0);
  }
}

QSet<QString> SeenMarks::ids(MediaKind kind) const {
  QSet<QString> ids;
  for (const auto& mark : json::object(json::at(_marks, nameOf(kind))).items())
    ids << QString::fromStdString(mark.key());
  return ids;
}

QSet<QString> SeenMarks::idsIn(const QString& stored, MediaKind kind) {
  QSet<QString> ids;
  bool isOfKind = false;
  // A member that is kept is first looked for among all before it, which takes by far the longest.
  const auto keeps = [&](int depth, Json::parse_event_t event, const Json& parsed) {
    if (event != Json::parse_event_t::key) return true;
    if (depth == 1) isOfKind = parsed == nameOf(kind);
    if (depth == 2 && isOfKind) ids << json::text(parsed);
    return false;
  };
  const QByteArray text = stored.toUtf8();
  if (Json::parse(text.begin(), text.end(), keeps, false).is_object()) return ids;
  return SeenMarks(json::parse(text).value_or(Json())).ids(kind);
}

QList<MediaItem> SeenMarks::titles(MediaKind kind) const {
  QList<MediaItem> titles;
  for (const auto& [id, mark] : json::object(json::at(_marks, nameOf(kind))).items())
    titles << MediaItem{.kind = kind, .id = QString::fromStdString(id), .name = titleIn(mark)};
  return titles;
}

qint64 SeenMarks::timeOf(MediaKind kind, const QString& id) const {
  return timeIn(json::at(json::at(_marks, nameOf(kind)), id)) * 1000;
}

qint64 SeenMarks::latest() const {
  qint64 latest = 0;
  for (const Json& ofKind : _marks)
    for (const Json& mark : json::object(ofKind)) latest = std::max(latest, timeIn(mark) * 1000);
  return latest;
}

void SeenMarks::add(const MediaItem& title, qint64 time) {
  Json& ofKind = _marks[nameOf(title.kind)];
  if (!ofKind.is_object()) ofKind = Json::object();
  Json& mark = ofKind[title.id.toStdString()];
  // Rounded up, so that it stays later than a removal of the same second.
  const qint64 seconds = (std::max(time, timeIn(mark) * 1000) + 999) / 1000;
  mark = markOf(seconds, title.name.isEmpty() ? titleIn(mark) : nameToKeep(title));
}

bool SeenMarks::addFinished(const QList<WatchEntry>& entries) {
  bool hasAny = false;
  for (const WatchEntry& entry : entries) {
    if (!entry.isFinished()) continue;
    MediaItem title{.kind = entry.kind, .id = entry.id, .name = entry.title};
    if (!entry.versionName.isEmpty()) title.raw.setText("_written", entry.versionName);
    add(title, entry.updatedAt);
    hasAny = true;
  }
  return hasAny;
}

void SeenMarks::remove(MediaKind kind, const QString& id) {
  _marks = Stored::with(_marks, kindName(kind),
                        Stored::with(json::at(_marks, nameOf(kind)), id, nullptr));
}

SeenMarks SeenMarks::underIds(const std::function<QString(const MediaItem&)>& idOf) const {
  Json all = Json::object();
  for (const MediaKind kind : {MediaKind::vod, MediaKind::series}) {
    const Json& ofKind = json::object(json::at(_marks, nameOf(kind)));
    QHash<QString, const Json*> latest;
    QStringList order;
    for (const auto& [id, mark] : ofKind.items()) {
      const QString now =
          idOf({.kind = kind, .id = QString::fromStdString(id), .name = titleIn(mark)});
      const Json*& known = latest[now];
      if (!known) order << now;
      if (!known || timeIn(*known) < timeIn(mark)) known = &mark;
    }
    if (order.isEmpty()) continue;
    Json moved = Json::object();
    for (const QString& id : std::as_const(order)) Stored::append(moved, id, *latest[id]);
    all[nameOf(kind)] = std::move(moved);
  }
  return SeenMarks(all);
}
