/*
 * Merges and filters nested objects by the times at their leaves. Both functions descend object by
 * object; whatever isn't an object is a leaf.
 */
#include "store/sync/dated_entries.h"

#include "store/storage/stored_json.h"

#include <unordered_map>

namespace {

// Both 1700 and [1700, "x"] give 1700; a leaf without a number counts as 0.
qint64 timeOf(const Json& entry) {
  return Stored::whole(entry.is_array() && !entry.empty() ? entry[0] : entry).value_or(0);
}

Json withoutAt(const QStringList& path, const Json& entries, const DatedEntries::Test& test) {
  Json kept = Json::object();
  for (const auto& [name, value] : json::object(entries).items()) {
    const QStringList place = path + QStringList(QString::fromStdString(name));
    Json rest = value.is_object()            ? withoutAt(place, value, test)
                : test(place, timeOf(value)) ? Json()
                                             : value;
    // An entry that the test picks has become null, which is empty too. Objects left without
    // members therefore go as well.
    if (!rest.empty()) Stored::append(kept, place.last(), std::move(rest));
  }
  return kept;
}

} // namespace

Json DatedEntries::merged(Json ours, const Json& theirs) {
  // JSON lists compare element by element, so the leading time decides: [20, "a"] beats [10, "z"],
  // and [10, "b"] beats [10, "a"].
  if (!ours.is_object() || !theirs.is_object()) return std::max(std::move(ours), theirs);
  std::unordered_map<std::string, Json*> known;
  for (const auto& [name, value] : ours.items()) known.emplace(name, &value);
  // New members wait here, because appending to `ours` could move the members that `known` points
  // to.
  Json added = Json::object();
  for (const auto& [name, value] : theirs.items())
    if (const auto own = known.find(name); own != known.end())
      *own->second = merged(std::move(*own->second), value);
    else
      Stored::append(added, QString::fromStdString(name), value);
  for (const auto& [name, value] : added.items())
    Stored::append(ours, QString::fromStdString(name), std::move(value));
  return ours;
}

Json DatedEntries::without(const Json& entries, const Test& test) {
  return withoutAt({}, entries, test);
}
