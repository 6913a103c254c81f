/*
 * Keeps one JSON setting per profile and source, with the last category and the last played
 * channel. Credentials are hidden in the channel before it is stored and filled in again when it
 * is read.
 */
#include "live/live_memory.h"

#include "store/credential_marks.h"
#include "store/store.h"

namespace {

CredentialMarks marksOf(const QString& sourceId) {
  // A source that no longer exists gets empty marks.
  const Source* source = Store::get().sources().byId(sourceId);
  return source ? CredentialMarks(*source) : CredentialMarks();
}

} // namespace

LiveMemory::LiveMemory(const QString& sourceId)
    : _sourceId(sourceId),
      _key(setting::liveResume.of(Store::get().profiles().currentId(), sourceId)) {}

const Json& LiveMemory::stored() const { return json::object(Store::get().settings().get(_key)); }

QString LiveMemory::category() const { return json::text(json::at(stored(), "category")); }

std::optional<MediaItem> LiveMemory::channel() const {
  const Json& channel = json::at(stored(), "channel");
  if (!channel.is_object()) return std::nullopt;
  return Store::get().titleIds().today(_sourceId,
                                       MediaItem::fromStored(marksOf(_sourceId).fillIn(channel)));
}

void LiveMemory::noteCategory(const QString& category) const {
  // Edits a copy of the whole object so that the remembered channel survives; notePlayed replaces
  // both entries.
  Json memory = stored();
  memory["category"] = category;
  Store::get().settings().set(_key, std::move(memory));
}

void LiveMemory::notePlayed(const QString& category, const MediaItem& channel) const {
  // toKeep converts the channel for storage, and channel() reverses that with today().
  const MediaItem kept = Store::get().titleIds().toKeep(_sourceId, channel);
  Store::get().settings().set(
      _key, {{"category", category}, {"channel", marksOf(_sourceId).hideIn(kept.toStored())}});
}
