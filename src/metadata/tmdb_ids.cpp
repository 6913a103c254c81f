/*
 * Holds the ids in a bounded map and mirrors it to a JSON file. `load` fills the map, and `learn`
 * and `forget` change it and arrange a delayed save in the background.
 */
#include "metadata/tmdb_ids.h"

#include "base/files.h"
#include "base/json.h"
#include "base/worker.h"

namespace {

using Entries = QList<std::pair<QString, int>>;

QString path() { return Paths::data("tmdb_ids_v3.json"); }

/// One bad value discredits the whole file.
Entries readEntries() {
  const Json stored = json::parse(Files::read(path()).valueOr({})).value_or(Json());
  Entries entries;
  for (const auto& [key, id] : json::object(stored).items()) {
    if (!id.is_number()) return {};
    entries.append({QString::fromStdString(key), int(json::integer(id).value_or(0))});
  }
  return entries;
}

void writeEntries(const Entries& entries) {
  Json object = Json::object();
  for (const auto& [key, id] : entries) object[key.toStdString()] = id;
  std::ignore = Files::writeAtomic(path(), json::bytes(object));
}

} // namespace

QCoro::Task<> TmdbIds::load() {
  if (!_loaded) {
    // Set before the first wait, so that a second caller waits for the same reading instead of
    // starting its own.
    _loaded.emplace();
    // A failed reading counts as an empty file, so the waiting callers are released all the same.
    const Entries entries = co_await answerOr({}, inBackground(readEntries));
    for (const auto& [key, id] : entries) _ids.put(key, id);
    _loaded->resolve();
  }
  co_await *_loaded;
}

int TmdbIds::of(const QString& key) const {
  const int* id = _ids.find(key);
  return id ? *id : 0;
}

void TmdbIds::learn(const QString& key, int id) {
  // An id that is already known causes no write.
  if (of(key) == id) return;
  _ids.put(key, id);
  saveSoon();
}

void TmdbIds::forget(const QString& key) {
  if (_ids.remove(key)) saveSoon();
}

void TmdbIds::saveSoon() {
  _saveTimer.once(4s, [this] {
    // The entries are copied here, on the calling thread, so the worker never touches the live
    // map.
    detach(inBackground([entries = Entries(_ids.begin(), _ids.end())] { writeEntries(entries); }));
  });
}
