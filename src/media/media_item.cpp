#include "media/media_item.h"

#include "base/pattern.h"
#include "media/episode_item.h"
#include "media/quality.h"
#include "media/title_reading.h"

#include "media/html_entities.h"
#include <cmath>

namespace {

/// The stored and the cache form differ only in the names of their members.
struct MemberNames {
  const char* kind;
  const char* id;
  const char* name;
  const char* cover;
  const char* ext;
  const char* rating;
  const char* categoryId;
  const char* archiveDays;
};
constexpr MemberNames storedNames{"kind", "id",     "name",       "cover",
                                  "ext",  "rating", "categoryId", "arch"};
constexpr MemberNames cacheNames{"k", "i", "n", "c", "e", "r", "ci", "a"};

/// What tells titles and channels of one name apart: raw fields, and their names when stored.
constexpr std::pair<const char*, const char*> storedRawFields[] = {
    {"_group", "group"}, {"year", "year"}, {"_written", "written"}};

enum class Absent { asNull, leftOut };

Json written(const MediaItem& item, const MemberNames& names, Absent absent) {
  Json map = Json::object();
  const auto put = [&](const char* name, Json value, bool present = true) {
    if (present || absent == Absent::asNull) map[name] = present ? std::move(value) : Json();
  };
  put(names.kind, kindName(item.kind));
  put(names.id, item.id);
  put(names.name, item.name);
  put(names.cover, item.cover, !item.cover.isEmpty());
  put(names.ext, item.ext);
  put(names.rating, item.rating.value_or(0), item.rating.has_value());
  put(names.categoryId, item.categoryId, !item.categoryId.isEmpty());
  if (item.hasArchive) put(names.archiveDays, item.archiveDays);
  return map;
}

MediaItem read(const Json& map, const MemberNames& names) {
  const Json& rating = json::at(map, names.rating);
  const Json& archiveDays = json::at(map, names.archiveDays);
  return {.kind = kindFromName(json::text(json::at(map, names.kind))),
          .id = json::text(json::at(map, names.id)),
          .name = json::text(json::at(map, names.name), u"?"_qs),
          .cover = json::text(json::at(map, names.cover)),
          .ext = containerNamed(json::text(json::at(map, names.ext))),
          .rating = rating.is_number() ? json::number(rating) : std::nullopt,
          .categoryId = json::text(json::at(map, names.categoryId)),
          .hasArchive = !archiveDays.is_null(),
          .archiveDays = json::text(archiveDays).toInt()};
}

std::optional<double> decimalIn(const QString& text) {
  bool ok = false;
  const double value = text.toDouble(&ok);
  return ok && std::isfinite(value) ? std::optional(value) : std::nullopt;
}

/// In a list like `[12,"15"]`. Most panels send none, and most lists hold one.
QStringList idsIn(QString list) {
  const auto isPlain = [](QChar c) { return c != u'[' && c != u']' && c != u'"' && c != u' '; };
  list.removeIf([&](QChar c) { return !isPlain(c); });
  return list.split(u',', Qt::SkipEmptyParts);
}

} // namespace

QString kindName(MediaKind kind) {
  return kind == MediaKind::live ? u"live"_qs : kind == MediaKind::vod ? u"vod"_qs : u"series"_qs;
}

MediaKind kindFromName(QStringView name) {
  if (name == u"live") return MediaKind::live;
  return name == u"series" ? MediaKind::series : MediaKind::vod;
}

MediaItem MediaItem::fromXtream(const Json& row, MediaKind kind) {
  return fromXtreamFields(row, kind);
}

MediaItem MediaItem::fromXtreamFields(RawFields fields, MediaKind kind) {
  const RawFields::Index row(fields);
  const QString categories = row.firstText({"category_ids"});
  const QString archive = kind == MediaKind::live ? row.firstText({"tv_archive"}) : QString();
  MediaItem item{.kind = kind,
                 .id = kind == MediaKind::series ? row.firstText({"series_id", "stream_id"})
                                                 : row.firstText({"stream_id", "series_id"}),
                 .name = row.firstText({"name", "title"}, u"?"_qs),
                 .cover = row.firstText({"stream_icon", "cover", "movie_image"}),
                 .ext = containerNamed(row.firstText({"container_extension"})),
                 .rating = decimalIn(row.firstText({"rating_5based", "rating"})),
                 .categoryId = row.firstText({"category_id"}),
                 .hasArchive = !archive.isEmpty() && archive != u"0",
                 .archiveDays = row.firstText({"tv_archive_duration"}).toInt(),
                 .raw = std::move(fields)};
  for (const QString& id : idsIn(categories)) item.addCategory(id);
  if (QString name = withoutEntities(item.name); name != item.name) {
    if (item.raw.has("name")) item.raw.setText("name", name);
    item.name = std::move(name);
  }
  return item;
}

Json MediaItem::toStored() const {
  Json map = written(*this, storedNames, Absent::asNull);
  for (const auto& [field, member] : storedRawFields)
    if (const QString text = raw.text(field); !text.isEmpty()) map[member] = text;
  if (kind != MediaKind::live && writtenName() != name) map["written"] = writtenName();
  return map;
}

MediaItem MediaItem::fromStored(const Json& map) {
  MediaItem item = read(map, storedNames);
  for (const auto& [field, member] : storedRawFields)
    if (const QString text = json::text(json::at(map, member)); !text.isEmpty())
      item.raw.setText(field, text);
  return item;
}

bool MediaItem::isStoredForm() const {
  RawFields rest = raw;
  rest.remove({"year", "_written"});
  return rest.toJson().empty();
}

Json MediaItem::toCache() const {
  Json map = written(*this, cacheNames, Absent::leftOut);
  if (!raw.isEmpty()) map["raw"] = raw.toJson();
  return map;
}

MediaItem MediaItem::fromCache(const Json& map) {
  MediaItem item = read(map, cacheNames);
  item.raw = json::at(map, "raw");
  return item;
}

QString MediaItem::rawName() const { return raw.firstText({"name"}, name); }

QString MediaItem::writtenName() const { return raw.firstText({"_written", "name"}, name); }

QString MediaItem::displayTitle() const {
  const QString own = raw.text("name").trimmed();
  const QString title = own.isEmpty() ? name : own;
  const QString quality = raw.text("_q");
  return title.toUpper().contains(quality.toUpper()) ? title : title + u"  ·  "_qs + quality;
}

QString MediaItem::datedTitle() const {
  const QString title = displayTitle();
  const bool isEpisode = kind == MediaKind::series;
  const QString name = isEpisode ? EpisodeItem::seriesName(title) : title;
  const QString year = isEpisode ? raw.text("year") : Quality::yearOf(*this);
  if (year.isEmpty() || !Quality::markedYear(name).isEmpty()) return title;
  const bool endsInIt = Quality::displayTitle(name, year) != Quality::displayTitle(name);
  const QString dated =
      endsInIt ? QString(name).replace(name.lastIndexOf(year), year.size(), u'(' + year + u')')
               : u"%1 (%2)"_qs.arg(name, year);
  return dated + title.sliced(name.size());
}

QString MediaItem::cardTitle() const {
  if (kind == MediaKind::live) return name;
  static const Pattern marks(uR"((?:\s\((?:19|20)\d{2}\))?(?:\s\(S\d{2}\))?$)");
  static const Pattern onlyAYear(uR"(^(19|20)\d{2}$)");
  const Match suffix = marks.match(name);
  const QString year = raw.text("year");
  // The provider's "Dracula 2000 (2000)" has a year of its own.
  const bool isOfFilm = onlyAYear.test(year) && !TitleReading::of(rawName()).yearIsApart;
  const QString title =
      Quality::displayTitle(name.left(suffix.start()), isOfFilm ? year : QString());
  return title + suffix.text();
}

double MediaItem::ratingOutOfTen() const {
  const double given = rating.value_or(0); // Most panels rate out of five.
  return given <= 5 ? 2 * given : given;
}

QStringList MediaItem::otherCategoryIds() const {
  return raw.text("_cats").split(u',', Qt::SkipEmptyParts);
}

bool MediaItem::addCategory(const QString& id) {
  QStringList others = otherCategoryIds();
  if (id.isEmpty() || id == categoryId || others.contains(id)) return false;
  if (categoryId.isEmpty() || categoryId == u"0") {
    categoryId = id;
    return true;
  }
  raw.setText("_cats", (others << id).join(u','));
  return true;
}

QStringList MediaItem::keptIds() const { return raw.text("_also").split(u',', Qt::SkipEmptyParts); }

void MediaItem::addKeptId(const QString& id) { raw.setText("_also", (keptIds() << id).join(u',')); }

QSet<QString> MediaItem::allIds() const {
  const QStringList others = raw.text("_ids").split(u',', Qt::SkipEmptyParts) + keptIds();
  return QSet<QString>(others.begin(), others.end()) << id;
}

VariantGroup VariantGroup::ledBy(const MediaItem& version) const {
  if (version.id == item.id) return *this;
  VariantGroup card{version, versions};
  MediaItem& first = card.item;
  if (!first.raw.has("name")) first.raw.setText("name", version.name);
  first.name = item.name;
  first.rating = item.rating;
  if (first.cover.isEmpty()) first.cover = item.cover;
  for (const char* field : {"_q", "_lang", "_langs", "_ids", "_also", "year"})
    if (const QString text = item.raw.text(field); !text.isEmpty()) first.raw.setText(field, text);
  return card;
}

Category Category::of(const Json& id, const Json& name) {
  const QString given = withoutEntities(json::text(name));
  return {.id = json::text(id), .name = given.trimmed().isEmpty() ? leftOver.toString() : given};
}
