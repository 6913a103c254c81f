/*
 * Turns JSON about films, series and people into plain records. The small helpers at the top read
 * one field each and fall back to an empty or zero value, so a missing detail never rejects a
 * record. Lists are stricter: where something other than an array or null stands in a list's
 * place, the reader returns no value, which lets a caller tell an unreadable answer from an empty
 * one. The list readers share one template that calls the record type's own `fromJson` for each
 * element.
 */
#include "metadata/tmdb_records.h"

#include "ui/texts/format.h"

namespace {

QString textAt(const Json& object, const char* key) { return json::text(json::at(object, key)); }

// Only a JSON number counts: 7.5 is read as 7.5, but the text "7.5" gives 0.
double realAt(const Json& object, const char* key) {
  const Json& value = json::at(object, key);
  return value.is_number() ? json::number(value).value_or(0) : 0;
}

// Clamps before converting, because turning a double outside the range of int into an int is
// undefined. Fractions are cut off, so 7.9 becomes 7.
int wholeAt(const Json& object, const char* key) {
  return int(std::clamp<double>(realAt(object, key), INT_MIN, INT_MAX));
}

// Null passes as an empty list; an object, a text or a number does not.
bool isList(const Json& value) { return value.is_array() || value.is_null(); }

bool hasLists(const Json& object, std::initializer_list<const char*> keys) {
  return std::ranges::all_of(keys, [&](const char* key) { return isList(json::at(object, key)); });
}

// Skips elements that aren't objects, so one stray entry costs only itself. The kind of `list`
// must be checked beforehand, since a wrong kind can't be reported from here.
template <class Record> QList<Record> recordsOf(const Json& list) {
  QList<Record> records;
  for (const Json& element : json::array(list))
    if (element.is_object()) records << Record::fromJson(element);
  return records;
}

} // namespace

TmdbSeason TmdbSeason::fromJson(const Json& object) {
  return {wholeAt(object, "season"), wholeAt(object, "episodes")};
}

TmdbCast TmdbCast::fromJson(const Json& object) {
  return {wholeAt(object, "id"), textAt(object, "name"), textAt(object, "role"),
          textAt(object, "photo")};
}

TmdbRef TmdbRef::fromJson(const Json& object) {
  return {.title = textAt(object, "title"),
          .alt = textAt(object, "alt"),
          .year = textAt(object, "year"),
          .rating = realAt(object, "rating"),
          .role = textAt(object, "role"),
          .episodes = wholeAt(object, "episodes"),
          .minutes = wholeAt(object, "minutes")};
}

std::optional<QList<TmdbRef>> TmdbRef::listFromJson(const Json& list) {
  return isList(list) ? std::optional(recordsOf<TmdbRef>(list)) : std::nullopt;
}

TmdbEpisode TmdbEpisode::fromJson(const Json& object) {
  return {.number = wholeAt(object, "n"),
          .name = textAt(object, "name"),
          .overview = textAt(object, "overview"),
          .still = textAt(object, "still"),
          .airDate = textAt(object, "air_date"),
          .runtime = wholeAt(object, "runtime"),
          .rating = realAt(object, "rating")};
}

std::optional<QList<TmdbEpisode>> TmdbEpisode::listFromJson(const Json& list) {
  return isList(list) ? std::optional(recordsOf<TmdbEpisode>(list)) : std::nullopt;
}

std::optional<TmdbPerson> TmdbPerson::fromJson(const Json& object) {
  // A person without readable credits is refused as a whole, while the text fields may be empty.
  if (!hasLists(object, {"credits"})) return std::nullopt;
  return TmdbPerson{.name = textAt(object, "name"),
                    .photo = textAt(object, "photo"),
                    .bio = textAt(object, "bio"),
                    .birthday = textAt(object, "birthday"),
                    .place = textAt(object, "place"),
                    .knownFor = textAt(object, "known_for"),
                    .credits = recordsOf<TmdbRef>(json::at(object, "credits"))};
}

std::optional<QList<TmdbPersonHit>> TmdbPersonHit::listFromJson(const Json& list) {
  if (!isList(list)) return std::nullopt;
  QList<TmdbPersonHit> hits;
  for (const Json& person : json::array(list)) {
    // An entry without a numeric id is passed over. This comes before the check of its titles, so
    // such an entry can't spoil the whole answer, whereas a malformed `known_for` on an entry with
    // an id does.
    if (!json::at(person, "id").is_number()) continue;
    if (!hasLists(person, {"known_for"})) return std::nullopt;
    const QStringList titles = json::texts(json::at(person, "known_for"));
    // `mid` copes with fewer than two titles: one stands without a separator, none gives an empty
    // text.
    hits.append({wholeAt(person, "id"), titles.mid(0, 2).join(u" · "), textAt(person, "name"),
                 textAt(person, "photo")});
  }
  return hits;
}

const TmdbDetail TmdbDetail::notFound;

QString TmdbDetail::runtimeLabel() const {
  // Zero means unknown, and negative values are treated alike.
  return runtime < 1 ? QString() : durationLabel(runtime);
}

QString durationLabel(int minutes) {
  // Whole hours drop the minutes: 120 gives "2 h", while 95 and 45 go to the general format.
  return minutes >= 60 && minutes % 60 == 0 ? u"%1 h"_qs.arg(minutes / 60)
                                            : Format::length(minutes);
}

std::optional<TmdbDetail> TmdbDetail::fromJson(const Json& object) {
  // "Not found" is a valid answer and differs from no value, which means an unreadable one. It is
  // decided before the lists are checked, so such an answer needs no lists. Requiring an id of at
  // least 1 keeps the rule that `found` implies a usable `tmdbId`.
  if (!json::boolean(json::at(object, "found")) || wholeAt(object, "tmdb_id") < 1) return notFound;
  if (!hasLists(object, {"genres", "cast", "keywords", "similar", "seasons"})) return std::nullopt;
  return TmdbDetail{.found = true,
                    .tmdbId = wholeAt(object, "tmdb_id"),
                    .title = textAt(object, "title"),
                    .logo = textAt(object, "logo"),
                    .poster = textAt(object, "poster"),
                    .backdrop = textAt(object, "backdrop"),
                    .overview = textAt(object, "overview"),
                    .genres = json::texts(json::at(object, "genres")),
                    .runtime = wholeAt(object, "runtime"),
                    .rating = realAt(object, "rating"),
                    .cert = textAt(object, "cert"),
                    .year = textAt(object, "year"),
                    .cast = recordsOf<TmdbCast>(json::at(object, "cast")),
                    .trailer = textAt(object, "trailer"),
                    .keywords = json::texts(json::at(object, "keywords")),
                    .similar = recordsOf<TmdbRef>(json::at(object, "similar")),
                    .seasons = recordsOf<TmdbSeason>(json::at(object, "seasons")),
                    .imdb = textAt(object, "imdb")};
}
