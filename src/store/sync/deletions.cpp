/*
 * Answers whether something counts as deleted, from the latest deletion and revival time of each
 * key. Since `merge` keeps the later time, merging the same data twice or in another order gives
 * the same result.
 */
#include "store/sync/deletions.h"

#include "store/storage/stored_json.h"

namespace {

void takeLaterTimes(const Json& object, Deletions::Times& times) {
  for (const auto& [name, value] : json::object(object).items()) {
    const QString key = QString::fromStdString(name);
    // An unknown key has the time 0, so only positive times are taken in.
    if (const auto time = json::integer(value); time && *time > times.value(key))
      times.insert(key, *time);
  }
}

} // namespace

bool Deletions::isDeleted(const QString& key) const {
  // A tie goes to the revival: deleted at 50 and revived at 50 is not deleted.
  return deleted.contains(key) && revived.value(key) < deleted[key];
}

bool Deletions::isTombstoned(const QString& key, qint64 updatedAt) const {
  // Here a tie goes to the deletion, and revivals play no part: an entry from 50 is covered by a
  // deletion at 50, one from 51 is not.
  return deleted.contains(key) && deleted[key] >= updatedAt;
}

bool Deletions::isDeleted(const QStringList& keys) const {
  return std::ranges::any_of(keys, [&](const QString& key) { return isDeleted(key); });
}

bool Deletions::isTombstoned(const QStringList& keys, qint64 updatedAt) const {
  return std::ranges::any_of(keys,
                             [&](const QString& key) { return isTombstoned(key, updatedAt); });
}

void Deletions::merge(const Json& moreDeleted, const Json& moreRevived) {
  takeLaterTimes(moreDeleted, deleted);
  takeLaterTimes(moreRevived, revived);
}

Json Deletions::deletedAsJson() const {
  Json object = Json::object();
  for (const auto& [key, time] : deleted.asKeyValueRange())
    if (revived.value(key) < time) Stored::append(object, key, time);
  return object;
}

Json Deletions::revivedAsJson() const {
  Json object = Json::object();
  for (const auto& [key, time] : revived.asKeyValueRange()) Stored::append(object, key, time);
  return object;
}
