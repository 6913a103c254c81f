/*
 * Merges the dated records of what was watched: seen marks by source and profile, and diaries by
 * month and profile. Each merge unites both sides first, then takes out what a tombstone covers,
 * and stores the rest only if it differs from before. The rest is also laid over the cloud's copy
 * to tell whether the cloud lacks any of it.
 */
#include "account/sync/seen_merge.h"

#include "account/sync/titles_apart.h"
#include "store/personal/diary.h"
#include "store/personal/keys.h"
#include "store/personal/seen_marks.h"
#include "store/sync/dated_entries.h"

namespace {

/// Takes what has changed; what is empty goes.
void replace(HouseholdCopy& home, const QString& key, const Json& before, const Json& after) {
  if (after.empty())
    home.texts.remove(key);
  else if (after != before)
    home.write(key, {}, after);
}

/// Whether the cloud lacks some of it.
bool holdsNews(const Json& ours, const Json& ofCloud) {
  // Lays ours over the cloud's: if that changes nothing, the cloud has it all. What only the cloud
  // has doesn't count as news.
  return DatedEntries::merged(ofCloud, ours) != ofCloud;
}

} // namespace

void markForgotten(HouseholdCopy& home, const Source& source, const QString& profileId,
                   const QList<WatchEntry>& forgotten) {
  SeenMarks marks(home.read(Keys::seen, source, profileId));
  if (marks.addFinished(forgotten)) home.write(Keys::seen, source, profileId, marks.toJson());
}

bool mergeSeenMarks(HouseholdCopy& home, const Source& source, const QString& profileId,
                    const Json& ofCloud) {
  const QString key = Keys::of(Keys::seen, source.id, profileId);
  const Json before = home.read(key, {});
  const SeenMarks all(
      DatedEntries::merged(SeenMarks(before).toJson(), SeenMarks(ofCloud).toJson()));
  // An entry's path gives only kind and id, while the tombstone keys below take the title's name
  // too.
  QHash<QString, QString> names;
  for (const MediaKind kind : {MediaKind::vod, MediaKind::series})
    for (const MediaItem& title : all.titles(kind)) names.insert(itemKey(title), title.name);
  const QStringList loginTags = Tomb::loginTagsOf(source, home.sources);
  // A mark goes if its own title was deleted, or if all marks were under any login tag of the
  // source. Entry times are scaled to those of the tombstones: 1700000000 is compared as
  // 1700000000000.
  const auto isDeleted = [&](const QStringList& path, qint64 time) {
    const MediaKind kind = kindFromName(path.value(0));
    const QString id = path.value(1);
    const QStringList one =
        tombKeysOfKept(Tomb::Seen, source, profileId, kind, id, names.value(itemKey(kind, id)));
    return home.deletions.isTombstoned(one, time * 1000) ||
           std::ranges::any_of(loginTags, [&](const QString& tag) {
             return home.deletions.isTombstoned(Tomb::allSeen(tag, profileId), time * 1000);
           });
  };
  const Json after = DatedEntries::without(all.toJson(), isDeleted);
  replace(home, key, before, after);
  // Compares what is left after the deletions, so a deleted mark that the cloud still holds is no
  // news.
  return holdsNews(after, SeenMarks(ofCloud).toJson());
}

bool mergeDiary(HouseholdCopy& home, const QString& profileId, const Json& ofCloud) {
  // Months of both sides, each once. One that only this device has meets an empty object below, so
  // whatever remains of it is news.
  QStringList months = Diary::monthsIn(home.texts.keys(), profileId);
  for (const auto& month : json::object(ofCloud).items())
    months << QString::fromStdString(month.key());
  months.removeDuplicates();
  // The first part of the path names the login, so clearing one login's diary leaves the entries
  // of others in the same month.
  const auto isCleared = [&](const QStringList& path, qint64 time) {
    const QString loginTag = Diary::loginTagIn(path.value(0));
    return home.deletions.isTombstoned(Tomb::diary(loginTag, profileId), time * 1000);
  };
  bool hasNews = false;
  for (const QString& month : std::as_const(months)) {
    const QString key = Keys::of(Keys::diary, month, profileId);
    const Json before = home.read(key, {});
    const Json& theirs = json::object(json::at(ofCloud, month));
    const Json after =
        DatedEntries::without(DatedEntries::merged(json::object(before), theirs), isCleared);
    replace(home, key, before, after);
    hasNews |= holdsNews(after, theirs);
  }
  return hasNews;
}
