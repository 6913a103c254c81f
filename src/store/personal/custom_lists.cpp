/*
 * Reads the lists from the preferences and changes them one transaction at a time. The public
 * changes only supply an edit; change() queues it, apply() runs it on a freshly read Draft, and
 * write() brings the result to the disk or takes it back. In a Draft the shared list always stands
 * first, though it is stored under a key of its own. Tombstones are gathered in the Draft and take
 * effect only after the write has succeeded.
 */
#include "store/personal/custom_lists.h"

#include "media/kept_title.h"
#include "store/personal/keys.h"
#include "store/storage/stored_json.h"

namespace {

/// A list knows no source, and its titles may have got other ids since they were put there.
auto isIt(const MediaItem& item) {
  // The test holds a reference to the item, so it must not outlive it.
  return [&item](const MediaItem& other) {
    return KeptTitle::areOne(other, item) || KeptTitle::areNamesakesOfOneYear(other, item);
  };
}

} // namespace

// Nothing precedes the first change. Unresolved, this would let it wait for ever and isIdle()
// would never be true.
CustomLists::CustomLists(Household& home) : _household(home) { _lastChange.resolve(); }

// The pointer leads into the draft's lists and is void once a list is added or removed.
MediaList* CustomLists::Draft::find(const QString& listId) {
  const auto found = std::ranges::find(lists, listId, &MediaList::id);
  return found == lists.end() ? nullptr : &*found;
}

QList<MediaList> CustomLists::all() const {
  auto stamp = _household.stamp(_household.profileKey(Keys::lists));
  // The shared list lies under another key than the profile's, so its revision has to be in the
  // stamp, too; else the memo could miss a change of it.
  std::get<1>(stamp) = _household.prefs.revision(Keys::sharedList());
  return _lists.get(stamp, [&] { return read(_household.profiles.currentId()).lists; });
}

bool CustomLists::contains(const QString& listId, const MediaItem& item) const {
  return std::ranges::any_of(all(), [&](const MediaList& list) {
    return list.id == listId && std::ranges::any_of(list.items, isIt(item));
  });
}

QList<MediaItem> CustomLists::homeItems() const {
  return _homeItems.get(_household.stamp(), [&] {
    QList<MediaList> lists = all();
    // Moves the shared list from the front to the back. There is always one to take, since read()
    // puts it in. A title that is also in an own list thus appears at that list's place.
    lists << lists.takeFirst();
    QList<MediaItem> items;
    KeptTitles taken;
    for (const MediaList& list : std::as_const(lists))
      for (const MediaItem& item : list.items)
        if (item.kind != MediaKind::live && taken.add(item)) items << item;
    return items;
  });
}

QCoro::Task<Result<MediaList>> CustomLists::create(QString name, QString emoji) {
  MediaList list{.name = name, .emoji = emoji};
  const auto created = co_await change({}, [&](Draft& draft) {
    // The second maximum keeps ids rising within a run: two lists made in millisecond
    // 1700000000000 get 1700000000000000 and 1700000000000001. The loop then steps over ids that
    // are stored already.
    _lastId = std::max(Clock::nowMs() * 1000, _lastId + 1); // microseconds
    while (draft.find(QString::number(_lastId))) ++_lastId;
    list.id = QString::number(_lastId);
    draft.lists << list;
  });
  if (!created) co_return created.failure();
  co_return list;
}

QCoro::Task<Result<>> CustomLists::rename(QString listId, QString name,
                                          std::optional<QString> emoji) {
  // Copies what it needs: this method is no coroutine, so its parameters are gone when it returns,
  // while the edit may still be waiting for its turn. The same holds for toggle() and addAll().
  return change(listId, [=](Draft& draft) {
    MediaList* list = draft.find(listId);
    // An earlier change in the queue may have removed the list; then there is nothing to edit, and
    // that is no failure.
    if (!list) return;
    list->name = name;
    list->emoji = emoji.value_or(list->emoji);
    // Rises by at least one even if the clock stands behind the last change.
    list->updatedAt = std::max(Clock::nowMs(), list->updatedAt + 1);
  });
}

QCoro::Task<Result<>> CustomLists::remove(QString listId) {
  if (listId == MediaList::sharedId) co_return {};
  // References will do here, since this coroutine waits for the change and its parameters live
  // that long.
  co_return co_await change(listId, [&](Draft& draft) {
    draft.lists.removeIf([&](const MediaList& list) { return list.id == listId; });
    draft.buried << Tomb::list(draft.profileId, listId);
  });
}

QCoro::Task<Result<>> CustomLists::toggle(QString listId, MediaItem item) {
  return change(listId, [=](Draft& draft) {
    MediaList* list = draft.find(listId);
    if (!list) return;
    const auto listed = std::ranges::find_if(list->items, isIt(item));
    if (listed == list->items.end()) {
      list->items.prepend(item);
      draft.revived << Tomb::listItem(draft.profileId, listId, item);
      return;
    }
    // Made from the item as it is listed, whose id may differ from the given one, and before the
    // removal, which leaves the iterator void.
    const QStringList tombKeys = Tomb::listItem(draft.profileId, listId, *listed);
    list->items.removeIf(isIt(item));
    // Looks at what is left after the removal: if another item still counts as the same title, the
    // last key is buried instead of the first.
    const bool isShared = std::ranges::any_of(
        list->items, [&](const MediaItem& other) { return other.isSameTitle(item); });
    draft.buried << (isShared ? tombKeys.last() : tombKeys.first());
  });
}

QCoro::Task<Result<>> CustomLists::addAll(QString listId, QList<MediaItem> items) {
  return change(listId, [=](Draft& draft) {
    MediaList* list = draft.find(listId);
    if (!list) return;
    qsizetype added = 0;
    for (const MediaItem& item : items) {
      if (std::ranges::any_of(list->items, isIt(item))) continue;
      // The position counts up, so A and B put into a list with X give A, B, X. A title that comes
      // twice in the items is skipped the second time, as it is listed by then.
      list->items.insert(added++, item);
      draft.revived << Tomb::listItem(draft.profileId, listId, item);
    }
  });
}

CustomLists::Draft CustomLists::read(const QString& profileId) const {
  const CredentialMarks marks(_household.sources.all());
  const auto shared = MediaList::fromJson(marks.fillIn(_household.prefs.json(Keys::sharedList())));
  const QString ownKey = Keys::of(Keys::lists, profileId);
  const Json own = marks.fillIn(_household.prefs.json(ownKey));

  Draft draft{.profileId = profileId, .lists = Stored::listOf<MediaList>(own)};
  // If only two of three stored lists could be read, writing the draft back would lose the third,
  // so it isn't whole.
  const bool ownAreWhole = own.is_array() && size_t(draft.lists.size()) == own.size();
  // A key that doesn't exist counts as whole, so a new profile can begin. Both keys must be
  // readable, even for a change that concerns one.
  draft.isWhole = (shared || !_household.prefs.contains(Keys::sharedList())) &&
                  (ownAreWhole || !_household.prefs.contains(ownKey));
  draft.lists.prepend(shared.value_or(emptySharedList()));
  return draft;
}

QCoro::Task<Result<>> CustomLists::change(QString listId, std::function<void(Draft&)> edit) {
  const QString profileId = _household.profiles.currentId(); // who asked, not who watches by then
  const Pending<> done;
  // Takes the place at the end of the queue before it waits for the one ahead, so the next caller
  // waits for this change and not for the same one.
  co_await std::exchange(_lastChange, done);
  // A failure is held as a value, so that the line below still runs; without it all later changes
  // and idle() would wait for ever.
  const auto outcome = co_await answerOr(
      Failure(Failure::Other), apply(profileId, listId == MediaList::sharedId, std::move(edit)));
  done.resolve();
  co_return outcome;
}

QCoro::Task<Result<>> CustomLists::apply(QString profileId, bool shared,
                                         std::function<void(Draft&)> edit) {
  Draft draft = read(profileId);
  if (!draft.isWhole) co_return Failure(Failure::Unreadable, "the stored lists can't be read");
  edit(draft);
  // Taken off for a change of the own lists, too, or the shared list would be stored among them.
  const MediaList household = draft.lists.takeFirst();
  const auto written =
      co_await write(shared ? Keys::sharedList() : Keys::of(Keys::lists, profileId),
                     shared ? household.toJson() : Stored::arrayOf(draft.lists));
  if (!written) co_return written;

  // Comes after the write, so a change that the disk rejects leaves no tombstones.
  for (const QString& key : std::as_const(draft.buried)) _household.tombstones.bury(key);
  for (const QStringList& keys : std::as_const(draft.revived)) _household.tombstones.revive(keys);
  _household.tombstones.save();
  _household.events.push();
  co_return {};
}

/// The text that is replaced stays under the key with "_previous".
QCoro::Task<Result<>> CustomLists::write(QString key, Json value) {
  Preferences& prefs = _household.prefs;
  const QString text =
      json::dump(CredentialMarks(_household.sources.all()).hideIn(std::move(value)));
  const QString previousKey = key + "_previous";
  // Both texts are kept for the way back, and a missing one is remembered as missing.
  const auto before = prefs.text(key);
  const auto beforeThat = prefs.text(previousKey);
  // Without this a change that alters nothing would replace the previous text with the current
  // one.
  if (before == text) co_return {};

  if (before) prefs.setText(previousKey, *before);
  prefs.setText(key, text);
  // Told before the disk has answered, so the change shows at once. That is why a rejected one has
  // to be told again after it is taken back.
  _household.events.notifyListeners(Topic::Lists);
  if (co_await prefs.flush()) co_return {};

  prefs.restoreText(key, before);
  prefs.restoreText(previousKey, beforeThat);
  _household.events.notifyListeners(Topic::Lists);
  co_return Failure(Failure::Storage, "List storage rejected the write");
}
