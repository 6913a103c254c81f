#include "account/sync/seen_merge.h"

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

} // namespace

void markForgotten(HouseholdCopy& home, const Source& source, const QString& profileId,
                   const QList<WatchEntry>& forgotten) {
  SeenMarks marks(home.read(Keys::seen, source, profileId));
  if (marks.addFinished(forgotten)) home.write(Keys::seen, source, profileId, marks.toJson());
}

void mergeSeenMarks(HouseholdCopy& home, const Source& source, const QString& profileId,
                    const Json& ofCloud) {
  const QString key = Keys::of(Keys::seen, source.id, profileId);
  const Json before = home.read(key, {});
  const Json all = DatedEntries::merged(SeenMarks(before).toJson(), SeenMarks(ofCloud).toJson());
  const QString allSeen = Tomb::allSeen(source, profileId);
  const auto isDeleted = [&](const QStringList& path, qint64 time) {
    const QString one =
        Tomb::title(Tomb::Seen, source, profileId, kindFromName(path.value(0)), path.value(1));
    return home.deletions.isTombstoned(one, time * 1000) ||
           home.deletions.isTombstoned(allSeen, time * 1000);
  };
  replace(home, key, before, DatedEntries::without(all, isDeleted));
}

void mergeDiary(HouseholdCopy& home, const QString& profileId, const Json& ofCloud) {
  QStringList months = Diary::monthsIn(home.texts.keys(), profileId);
  for (const auto& month : json::object(ofCloud).items())
    months << QString::fromStdString(month.key());
  months.removeDuplicates();
  const auto isCleared = [&](const QStringList& path, qint64 time) {
    const QString sourceTag = Diary::sourceTagIn(path.value(0));
    return home.deletions.isTombstoned(Tomb::diary(sourceTag, profileId), time * 1000);
  };
  for (const QString& month : std::as_const(months)) {
    const QString key = Keys::of(Keys::diary, month, profileId);
    const Json before = home.read(key, {});
    const Json all =
        DatedEntries::merged(json::object(before), json::object(json::at(ofCloud, month)));
    replace(home, key, before, DatedEntries::without(all, isCleared));
  }
}
