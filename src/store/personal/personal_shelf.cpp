#include "store/personal/personal_shelf.h"

#include "store/credential_marks.h"
#include "store/personal/keys.h"
#include "store/storage/stored_json.h"
#include "store/title_ids.h"

namespace {

const QString& nameOf(const MediaItem& item) { return item.name; }
const QString& nameOf(const WatchEntry& entry) { return entry.title; }

template <class Title> int appendNewTitles(QList<Title>& titles, const QList<Title>& more) {
  const qsizetype before = titles.size();
  for (const Title& title : more) {
    const auto isSame = [&](const Title& had) {
      return had.kind == title.kind && had.id == title.id;
    };
    if (std::ranges::none_of(titles, isSame)) titles << title;
  }
  return int(titles.size() - before);
}

} // namespace

QList<MediaItem> PersonalShelf::favorites() const {
  return itemsFromStored(read(Keys::favorites).value_or(Json::array()));
}

QList<WatchEntry> PersonalShelf::history() const {
  return Stored::listOf<WatchEntry>(read(Keys::history).value_or(Json::array()));
}

template <class Title> QList<Title> PersonalShelf::underKeptIds(QList<Title> titles) {
  TitleIds ids(_prefs);
  for (Title& title : titles)
    title.id = ids.keptIdFor(_source.id, title.kind, title.id, nameOf(title));
  return titles;
}

std::optional<int> PersonalShelf::addFavorites(const QList<MediaItem>& items) {
  if (!read(Keys::favorites)) return std::nullopt;
  QList<MediaItem> all = favorites();
  const int added = appendNewTitles(all, underKeptIds(items));
  if (added > 0) write(Keys::favorites, storedItems(all));
  return added;
}

std::optional<int> PersonalShelf::addHistory(const QList<WatchEntry>& entries) {
  if (!read(Keys::history)) return std::nullopt;
  QList<WatchEntry> all = history();
  const int added = appendNewTitles(all, underKeptIds(entries));
  std::ranges::stable_sort(all, std::greater(), &WatchEntry::updatedAt);
  if (added > 0) write(Keys::history, Stored::arrayOf(all));
  return added;
}

std::optional<Json> PersonalShelf::read(QLatin1StringView subject) const {
  const QString key = Keys::of(subject, _source.id, _profileId);
  const Json list = _prefs.contains(key) ? _prefs.json(key) : Json::array();
  if (!list.is_array()) return std::nullopt;
  return std::make_optional(CredentialMarks(_source).fillIn(list));
}

void PersonalShelf::write(QLatin1StringView subject, const Json& list) {
  _prefs.setJson(Keys::of(subject, _source.id, _profileId), CredentialMarks(_source).hideIn(list));
}
