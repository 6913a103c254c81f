#include "store/personal/seen_marks.h"

#include "store/storage/stored_json.h"

namespace {

std::string nameOf(MediaKind kind) { return kindName(kind).toStdString(); }

} // namespace

SeenMarks::SeenMarks(const Json& stored) : _marks(json::object(stored)) {
  for (const QString& id : json::texts(stored)) add(MediaKind::series, id, 0);
}

QSet<QString> SeenMarks::ids(MediaKind kind) const {
  QSet<QString> ids;
  for (const auto& mark : json::object(json::at(_marks, nameOf(kind))).items())
    ids << QString::fromStdString(mark.key());
  return ids;
}

qint64 SeenMarks::timeOf(MediaKind kind, const QString& id) const {
  return Stored::whole(json::at(json::at(_marks, nameOf(kind)), id)).value_or(0) * 1000;
}

qint64 SeenMarks::latest() const {
  qint64 latest = 0;
  for (const Json& ofKind : _marks)
    for (const Json& time : json::object(ofKind))
      latest = std::max(latest, Stored::whole(time).value_or(0) * 1000);
  return latest;
}

void SeenMarks::add(MediaKind kind, const QString& id, qint64 time) {
  Json& ofKind = _marks[nameOf(kind)];
  if (!ofKind.is_object()) ofKind = Json::object();
  // Rounded up, so that it stays later than a removal of the same second.
  ofKind[id.toStdString()] = (std::max(time, timeOf(kind, id)) + 999) / 1000;
}

bool SeenMarks::addFinished(const QList<WatchEntry>& entries) {
  bool hasAny = false;
  for (const WatchEntry& entry : entries) {
    if (!entry.isFinished()) continue;
    add(entry.kind, entry.id, entry.updatedAt);
    hasAny = true;
  }
  return hasAny;
}

void SeenMarks::remove(MediaKind kind, const QString& id) {
  _marks = Stored::with(_marks, kindName(kind),
                        Stored::with(json::at(_marks, nameOf(kind)), id, nullptr));
}
