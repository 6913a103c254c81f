/*
 * Turns watch entries, lists and channel folders into JSON records and back. Reading refuses a
 * record only where its shape or its key is wrong, and otherwise fills gaps with a fallback. The
 * titles inside a list or folder pass through one pair of functions, so they are stored alike in
 * both.
 */
#include "store/records.h"

#include "media/episode_item.h"

#include "store/storage/stored_json.h"

namespace {

/// A number, or a text that holds one, cut to a whole one.
qint64 wholeOrZero(const Json& value) {
  // A whole number is taken as it stands. Only what this refuses goes through `json::number`, and
  // what neither can read ends as 0.
  if (const auto whole = json::integer(value)) return *whole;
  return json::integer(json::number(value).value_or(0)).value_or(0);
}

// Null counts as absent, so a record without the field is still good, while a text or an object in
// its place is not.
bool isArrayOrAbsent(const Json& value) { return value.is_null() || value.is_array(); }

} // namespace

Json WatchEntry::toJson() const {
  Json value{{"itemId", id},
             {"kind", kindName(kind)},
             {"title", title},
             {"cover", cover.isEmpty() ? Json() : Json(cover)},
             {"url", url},
             {"pos", positionSeconds},
             {"dur", durationSeconds},
             {"updatedAt", updatedAt}};
  // These four are written only when they hold something. `fromJson` reads an absent one as empty
  // or false, so nothing is lost by leaving it out.
  if (!sourceId.isEmpty()) value["src"] = sourceId;
  if (upNext) value["next"] = true;
  if (!versionId.isEmpty()) value["ver"] = versionId;
  if (!versionName.isEmpty()) value["ver_name"] = versionName;
  return value;
}

std::optional<WatchEntry> WatchEntry::fromJson(const Json& value) {
  const auto text = [&](const char* key) { return json::text(json::at(value, key)); };
  // The id is the one field that an entry can't do without; the others fall back, the title to
  // "?".
  if (text("itemId").isEmpty()) return std::nullopt;
  return WatchEntry{
      .id = text("itemId"),
      .kind = kindFromName(text("kind")),
      .title = json::text(json::at(value, "title"), u"?"_qs),
      .cover = text("cover"),
      .url = text("url"),
      .positionSeconds = wholeOrZero(json::at(value, "pos")),
      .durationSeconds = wholeOrZero(json::at(value, "dur")),
      .updatedAt = wholeOrZero(json::at(value, "updatedAt")),
      .sourceId = text("src"),
      .upNext = json::boolean(json::at(value, "next")),
      .versionId = text("ver"),
      .versionName = text("ver_name"),
  };
}

double WatchEntry::progress() const {
  // Keeps an unknown duration, stored as 0, out of the division below.
  if (durationSeconds < 1) return 0;
  // 5400 of 6000 seconds give 0.9, which `isFinished` doesn't count as finished yet. A position
  // past the end gives 1, a negative one 0.
  return std::clamp(double(positionSeconds) / double(durationSeconds), 0.0, 1.0);
}

QString WatchEntry::seriesId() const { return EpisodeItem::seriesOf(id); }

Json MediaList::toJson() const {
  Json value{{"id", id}, {"name", name}, {"emoji", emoji}, {"items", storedItems(items)}};
  if (updatedAt > 0) value["u"] = updatedAt;
  return value;
}

std::optional<MediaList> MediaList::fromJson(const Json& value) {
  const Json& items = json::at(value, "items");
  const Json& updatedAt = json::at(value, "u");
  // Items of a wrong type refuse the whole list, instead of passing it on as an empty one.
  if (!value.is_object() || !isArrayOrAbsent(items)) return std::nullopt;
  if (!updatedAt.is_null() && !updatedAt.is_number()) return std::nullopt;
  return MediaList{.id = json::text(json::at(value, "id")),
                   .name = json::text(json::at(value, "name")),
                   .emoji = json::text(json::at(value, "emoji")),
                   .items = itemsFromStored(items),
                   .updatedAt = Stored::whole(updatedAt).value_or(0)};
}

Json LiveGroup::toJson() const {
  return {{"id", id}, {"name", name}, {"channels", storedItems(channels)}};
}

std::optional<LiveGroup> LiveGroup::fromJson(const Json& value) {
  const Json& channels = json::at(value, "channels");
  if (!value.is_object() || !isArrayOrAbsent(channels)) return std::nullopt;
  return LiveGroup{.id = json::text(json::at(value, "id")),
                   .name = json::text(json::at(value, "name"), u"Groupe"_qs),
                   .channels = itemsFromStored(channels)};
}

QString itemKey(MediaKind kind, const QString& id) { return kindName(kind) + u'|' + id; }

Json storedItems(const QList<MediaItem>& items) {
  Json array = Json::array();
  for (const MediaItem& item : items) array.push_back(item.toStored());
  return array;
}

// Keeps the order of the elements that it takes.
QList<MediaItem> itemsFromStored(const Json& array) {
  QList<MediaItem> items;
  for (const Json& element : json::array(array))
    if (element.is_object()) items << MediaItem::fromStored(element);
  return items;
}
