#include "catalog/database/card_row.h"

#include "media/adult_names.h"
#include "media/title_text.h"

#include <charconv>

namespace {

namespace Column {
enum { kind, id, name, cover, ext, rating, category, archiveDays, raw, versions };
}

std::optional<std::string> nullIfEmpty(const QString& text) {
  return text.isEmpty() ? std::nullopt : std::optional(text.toStdString());
}

template <class Number> void appendNumber(std::string& out, const char* before, Number number) {
  char digits[32];
  (out += before).append(digits, std::to_chars(digits, std::end(digits), number).ptr);
}

/// The text of `MediaItem::toCache`, without building it first.
void appendCacheForm(std::string& out, const MediaItem& item) {
  appendJsonString(out += R"({"k":)", kindName(item.kind));
  appendJsonString(out += R"(,"i":)", item.id);
  appendJsonString(out += R"(,"n":)", item.name);
  if (!item.cover.isEmpty()) appendJsonString(out += R"(,"c":)", item.cover);
  appendJsonString(out += R"(,"e":)", item.ext);
  if (item.rating) appendNumber(out, R"(,"r":)", *item.rating);
  if (!item.categoryId.isEmpty()) appendJsonString(out += R"(,"ci":)", item.categoryId);
  if (item.hasArchive) appendNumber(out, R"(,"a":)", item.archiveDays);
  if (!item.raw.isEmpty())
    (out += R"(,"raw":)").append(item.raw.toText().constData(), item.raw.toText().size());
  out += '}';
}

MediaItem representativeIn(const Statement& row) {
  const int archiveDays = int(row.integer(Column::archiveDays));
  return {.kind = kindFromName(row.text(Column::kind)),
          .id = row.text(Column::id),
          .name = row.text(Column::name),
          .cover = row.text(Column::cover),
          .ext = containerNamed(row.text(Column::ext)),
          .rating = row.real(Column::rating),
          .categoryId = row.text(Column::category),
          .hasArchive = archiveDays > 0,
          .archiveDays = archiveDays,
          .raw = RawFields::fromText(row.bytes(Column::raw).toByteArray())};
}

QList<MediaItem> versionsIn(const Statement& row) {
  const QByteArrayView text = row.bytes(Column::versions);
  if (text.isEmpty()) return {};
  const Json list = json::parse(text).value_or(Json());
  QList<MediaItem> versions;
  for (const Json& version : json::array(list)) versions << MediaItem::fromCache(version);
  return versions;
}

} // namespace

CardRow::CardRow(const VariantGroup& card, const CategoryIds& adultCategories)
    : id(card.item.id.toStdString()), name(card.item.name.toStdString()),
      lowerName(card.item.name.toLower().toStdString()), cover(card.item.cover.toStdString()),
      ext(card.item.ext.toStdString()), rating(card.item.rating),
      category(nullIfEmpty(card.item.categoryId)),
      keys(itemKeys(card.item.name, card.item.categoryId, card.item.raw, adultCategories)),
      archiveDays(card.item.hasArchive ? card.item.archiveDays : 0),
      raw(card.item.raw.toText().toStdString()) {
  const QString title = TitleReading::of(card.item.name).title;
  clean = normTitle(title).toStdString();
  saga = sagaKey(title).toStdString();

  const auto noteOtherCategories = [&](const MediaItem& version) {
    for (const QString& other : version.otherCategoryIds())
      isAmongAdults = isAmongAdults || adultCategories.contains(other);
  };
  noteOtherCategories(card.item);
  // Cleaning takes a tag such as "[18+]" off the card's name, so the provider's own names count.
  keys.adult = keys.adult || std::ranges::any_of(card.versions, [](const MediaItem& version) {
                 return nameLooksAdult(version.rawName());
               });

  const auto noteLanguages = [this](const QString& providersTitle) {
    const TitleReading reading = TitleReading::of(providersTitle);
    french |= reading.isInFrench;
    english |= reading.isInEnglish;
  };
  if (card.versions.size() < 2) {
    noteLanguages(card.item.rawName());
    return;
  }
  for (const MediaItem& version : card.versions) {
    noteLanguages(version.rawName());
    noteOtherCategories(version);
    keys.adult = keys.adult || adultCategories.contains(version.categoryId);
    appendCacheForm(versions += versions.empty() ? '[' : ',', version);
  }
  versions += ']';
}

void CardRow::insert(Statement& statement, const std::string& kind) const {
  statement.run(kind, id, name, clean, lowerName, cover, ext, rating, category, keys.ts, keys.yr,
                keys.rd,
                keys.adult      ? 1
                : isAmongAdults ? 2
                                : 0,
                saga, int(french), int(english), archiveDays, raw, versions);
}

VariantGroup CardRow::read(const Statement& row) {
  VariantGroup card{representativeIn(row), versionsIn(row)};
  if (card.versions.isEmpty()) card.versions << card.item;
  return card;
}

QList<MediaItem> CardRow::readUngrouped(const Statement& row) {
  if (QList<MediaItem> versions = versionsIn(row); !versions.isEmpty()) return versions;
  MediaItem only = representativeIn(row);
  only.name = only.rawName();
  return {only};
}

std::vector<VersionRow::Origin> VersionRow::originsIn(const Cards& cards) {
  std::vector<Origin> origins;
  for (const auto& [card, versions] : cards) {
    if (versions.size() < 2)
      origins.emplace_back(&card, &card);
    else
      for (const MediaItem& version : versions) origins.emplace_back(&version, &card);
  }
  std::ranges::stable_sort(origins, {},
                           [](Origin origin) { return QStringView(origin.first->id); });
  return origins;
}

VersionRow::VersionRow(Origin origin, const CategoryIds& listed)
    : id(origin.first->id.toStdString()), cardId(origin.second->id.toStdString()),
      category(nullIfEmpty(origin.first->categoryId)) {
  for (const QString& other : origin.first->otherCategoryIds())
    if (listed.contains(other)) otherCategories.push_back(other.toStdString());
}

void VersionRow::insert(Statement& statement, const std::string& kind) const {
  statement.run(kind, id, cardId, category);
  for (const std::string& other : otherCategories)
    statement.run(kind, id + '\t' + other, cardId, other);
}
