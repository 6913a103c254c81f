/*
 * Unites lists of titles from this device and the cloud. `mergeListsOf` pairs a profile's lists by
 * id and `mergeSharedList` takes the one shared list; both hand each pair to `mergeList`, which
 * joins the items through `mergedItems` and takes the later label. Tombstones are applied to both
 * sides, so a deleted title or list doesn't return from the cloud.
 */
#include "account/sync/list_merge.h"

#include "store/personal/custom_lists.h"
#include "store/personal/keys.h"
#include "store/storage/stored_json.h"
#include "store/sync/version.h"

namespace {

// Name and emoji share one time and win or lose together, so a label is never mixed from two
// versions.
auto labelOf(const MediaList& list) {
  return Version{std::pair(list.name, list.emoji), list.updatedAt};
}

void mergeList(MediaList& list, const MediaList& ofCloud, const Deletions& deletions,
               const QString& owner) {
  const auto isDeleted = [&](const MediaItem& item) {
    return deletions.isDeleted(Tomb::listItem(owner, list.id, item));
  };
  const auto items = mergedItems(list.items, ofCloud.items, isDeleted, KeptTitles::AnySource);
  if (items) list.items = *items;
  const Version label = laterOf(labelOf(list), labelOf(ofCloud));
  std::tie(list.name, list.emoji) = label.content;
  list.updatedAt = label.time;
}

} // namespace

std::optional<QList<MediaItem>> mergedItems(const QList<MediaItem>& local,
                                            const QList<MediaItem>& ofCloud,
                                            const std::function<bool(const MediaItem&)>& isDeleted,
                                            KeptTitles::Origin origin) {
  QList<MediaItem> items = local;
  bool isChanged = items.removeIf(isDeleted) > 0;
  // With A and B here, B deleted, and B, C, C in the cloud, the outcome is A, C: B is deleted on
  // both sides, and the second C is already known. Duplicates among the local items stay.
  KeptTitles known(origin);
  for (const MediaItem& item : local) known.add(item);
  for (const MediaItem& item : ofCloud) {
    if (isDeleted(item) || !known.add(item)) continue;
    items << item;
    isChanged = true;
  }
  return isChanged ? std::optional(items) : std::nullopt;
}

void mergeListsOf(HouseholdCopy& home, const CredentialMarks& formerMarks, const QString& profileId,
                  const Json& ofCloud) {
  const QString key = Keys::of(Keys::lists, profileId);
  const Json before = home.texts.contains(key) ? home.read(key, formerMarks) : Json::array();
  QList<MediaList> lists = Stored::listOf<MediaList>(before);
  // Writing back would lose entries that couldn't be read: if 2 of 3 were, the sizes differ and
  // the text stays untouched. The shared list's key is left to `mergeSharedList`.
  if (key == Keys::sharedList() || !before.is_array() || before.size() != size_t(lists.size()))
    return;

  const QList<MediaList> cloudLists = Stored::listOf<MediaList>(ofCloud);
  for (const MediaList& list : cloudLists)
    if (std::ranges::count(lists, list.id, &MediaList::id) == 0) lists << list;
  // Only after the cloud's lists were added, so that it covers them too.
  lists.removeIf([&](const MediaList& list) {
    return home.deletions.isDeleted(Tomb::list(profileId, list.id));
  });
  for (MediaList& list : lists) {
    const auto twin = std::ranges::find(cloudLists, list.id, &MediaList::id);
    // A list that the cloud lacks is merged with itself, which adds nothing but still drops its
    // deleted items.
    mergeList(list, twin == cloudLists.end() ? MediaList(list) : *twin, home.deletions, profileId);
  }
  // Where nothing was stored and nothing came, no key is created. The marks are made from the
  // sources as `home` has them now, not from those it was read with.
  if (home.texts.contains(key) || !lists.isEmpty())
    home.write(key, CredentialMarks(home.sources), Stored::arrayOf(lists));
}

void mergeSharedList(HouseholdCopy& home, const CredentialMarks& formerMarks, const Json& ofCloud) {
  const QString key = Keys::sharedList();
  const auto cloudList = MediaList::fromJson(ofCloud);
  // A missing list starts empty, but one that can't be read gives none and ends the merge, so that
  // it isn't overwritten.
  auto list = home.texts.contains(key) ? MediaList::fromJson(home.read(key, formerMarks))
                                       : CustomLists::emptySharedList();
  if (!cloudList || !list) return;
  mergeList(*list, *cloudList, home.deletions, MediaList::sharedId);
  home.write(key, CredentialMarks(home.sources), list->toJson());
}
