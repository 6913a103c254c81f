/*
 * Takes the household out of the store as plain values and puts a changed copy back. `of` gathers
 * the texts whose keys begin with one of the `subjects`, and `applyTo` writes only those that
 * differ from the copy taken before. In between, `read` and `write` turn a text into JSON and
 * back, filling in what CredentialMarks stand for and hiding it again.
 */
#include "account/sync/household_copy.h"

#include "store/personal/keys.h"
#include "store/storage/unreadable.h"
#include "store/store.h"

namespace {

constexpr std::pair<QLatin1StringView, Topic> subjects[] = {
    {Keys::favorites, Topic::Favorites}, {Keys::history, Topic::History},
    {Keys::upNext, Topic::History},      {Keys::seen, Topic::History},
    {Keys::diary, Topic::History},       {Keys::lists, Topic::Lists}};

Topics topicOf(const QString& key) {
  for (const auto& [subject, topic] : subjects)
    if (key.startsWith(Keys::beginningOf(subject))) return topic;
  return {};
}

// Before a text is replaced, the old one of a list is kept under "_previous". Of the others
// without dated entries, one that doesn't run from "[" to "]" goes through `readOrKeepAside`
// first; that is a look at both ends, not a parse.
void replaceText(Preferences& prefs, const QString& key, const std::optional<QString>& text) {
  if (const auto before = prefs.text(key); before && topicOf(key) == Topic::Lists)
    prefs.setText(key + "_previous", *before);
  else if (before && !Keys::holdsDatedEntries(key) &&
           !(before->startsWith(u'[') && before->endsWith(u']')))
    readOrKeepAside(prefs, key, Json::value_t::array);
  prefs.restoreText(key, text);
}

} // namespace

HouseholdCopy HouseholdCopy::of(Store& store) {
  // Filled by position, so the order must follow the fields. Both current ids are strings, and the
  // compiler wouldn't notice if they were swapped.
  HouseholdCopy copy{store.sources().all(), store.sources().currentId(), store.profiles().all(),
                     store.profiles().currentId(), store.tombstones().all()};
  const Preferences& prefs = store.preferences();
  for (const auto& [subject, topic] : subjects)
    for (const QString& key : prefs.keys(Keys::beginningOf(subject)))
      if (const auto text = prefs.text(key)) copy.texts.insert(key, *text);
  return copy;
}

void HouseholdCopy::applyTo(Store& store, const HouseholdCopy& before) const {
  // Comes before the texts, so that listeners told of a topic below already find the new
  // deletions.
  store.tombstones().replaceAll(deletions);
  store.tombstones().save();
  // The keys of both copies, since one that only `before` has must be removed. A key in both comes
  // up twice; the second time the store already holds the text, and it is passed over.
  for (const QString& key : texts.keys() + before.texts.keys()) {
    if (texts.value(key) == before.texts.value(key)) continue;
    const auto text = texts.contains(key) ? std::optional(texts[key]) : std::nullopt;
    if (store.preferences().text(key) == text) continue;
    replaceText(store.preferences(), key, text);
    store.notifyListeners(topicOf(key));
  }
  store.sources().replaceAll(sources);
  store.profiles().replaceAll(profiles);
}

// Points into `sources`, so it holds only until that list changes.
const Source* HouseholdCopy::source(const QString& id) const {
  const auto found = std::ranges::find(sources, id, &Source::id);
  return found == sources.end() ? nullptr : &*found;
}

QStringList HouseholdCopy::profileIds() const {
  QStringList ids;
  for (const Profile& profile : profiles) ids << profile.id;
  ids << u"default"_qs;
  ids.removeDuplicates();
  return ids;
}

Json HouseholdCopy::read(const QString& key, const CredentialMarks& marks) const {
  return marks.fillIn(json::parse(texts.value(key)).value_or(Json()));
}

Json HouseholdCopy::read(QLatin1StringView subject, const Source& source,
                         const QString& profileId) const {
  const QString key = Keys::of(subject, source.id, profileId);
  return texts.contains(key) ? read(key, CredentialMarks(source)) : Json();
}

void HouseholdCopy::write(const QString& key, const CredentialMarks& marks, Json value) {
  texts.insert(key, json::dump(marks.hideIn(std::move(value))));
}

void HouseholdCopy::write(QLatin1StringView subject, const Source& source, const QString& profileId,
                          Json value) {
  write(Keys::of(subject, source.id, profileId), CredentialMarks(source), std::move(value));
}
