/*
 * Turns the household in a store into one JSON document, and merges such a document back. The
 * export copies the raw preference texts, then overwrites the settings and the deletions with
 * versions built from the live store. The import first pairs the backup's sources with the local
 * ones, since keys and texts may have to be translated to local ids. Deletions, sources, missing
 * texts, profiles and settings follow in that order, and listeners are told once at the end.
 */
#include "account/backup/backup.h"

#include "account/backup/backup_keys.h"
#include "account/backup/source_mapping.h"
#include "store/personal/keys.h"
#include "store/storage/stored_json.h"
#include "store/store.h"
#include "store/sync/dated_entries.h"
#include "store/sync/synced_entries.h"

namespace {

constexpr auto backupKind = "tavlo-backup";
constexpr int backupSchema = 2;

// The document holds each preference as JSON inside a string, so it needs a second parse. A text
// that doesn't parse gives null.
Json decodedText(const Json& text) { return json::parse(json::text(text)).value_or(Json()); }

Json exportedSettings(Store& store, Backup::Purpose purpose) {
  Json values = Json::object();
  for (const QString& key : store.settings().keys({}))
    if (purpose == Backup::ForTheVault || !setting::has(key, setting::Secret))
      Stored::append(values, key, store.settings().value(key));
  // These may be sealed under a key that only this computer has.
  for (const Source& source : store.sources().all())
    if (const QString address = store.guideAddresses().of(source.id); !address.isEmpty())
      values[setting::guideAddress.of(source.id).name.toStdString()] = address;
  return values;
}

void importSettings(Store& store, const Json& values, const SourceMapping& sources) {
  const QString guidePrefix = setting::guideAddress.of(QString("")).name;
  for (const auto& [name, ofBackup] : json::object(values).items()) {
    const QString key = sources.localSetting(QString::fromStdString(name));
    const Json& own = store.settings().value(key);
    // Of a synced setting the backup's entries are laid over the own value; any other setting is
    // taken whole.
    const Json value =
        setting::has(key, setting::Synced) ? SyncedEntries::withAll(key, own, ofBackup) : ofBackup;
    // This comes after the merge, so a backup that brings nothing new to a synced setting causes
    // no write.
    if (setting::has(key, setting::DeviceLocal) || own == value) continue;
    // Guide addresses have a store of their own. The rest of the key after the prefix is passed to
    // it as the source's id.
    if (key.startsWith(guidePrefix))
      std::ignore = store.guideAddresses().set(key.mid(guidePrefix.size()), json::text(value));
    else
      store.settings().set(key, value);
  }
}

// Adds the profiles whose id isn't here yet and leaves the others untouched. As `profiles` grows
// in the loop, an id that the backup lists twice is added once.
void importProfiles(Store& store, const Json& list) {
  QList<Profile> profiles = store.profiles().all();
  for (Profile profile : Stored::listOf<Profile>(list)) {
    if (std::ranges::count(profiles, profile.id, &Profile::id) > 0) continue;
    // Or the next pull would take away what the user has just brought back.
    const qint64 deletedAt = store.tombstones().deletedAt(Tomb::profile(profile.id));
    // The profile must be younger than its deletion: updated at 900 and deleted at 1000, it is
    // dated 1001. A `deletedAt` of 0 adds nothing, so the profile keeps its own date.
    profile.updatedAt = std::max(profile.updatedAt, deletedAt + (deletedAt > 0));
    profiles << profile;
  }
  store.profiles().replaceAll(profiles);
}

/// As with every other key, what this device has recorded wins as a whole.
void importDeletions(Store& store, const Json& texts, const QList<Source>& addedSources) {
  // Gives null for a key that this device has, so the merge below takes in the backup's record
  // only where there is none.
  const auto unlessStored = [&](const QString& key) {
    return store.preferences().contains(key) ? Json() : decodedText(json::at(texts, key));
  };
  Tombstones& tombstones = store.tombstones();
  Deletions all = tombstones.all();
  all.merge(unlessStored(Backup::deletedKey), unlessStored(Backup::revivedKey));
  tombstones.replaceAll(all);
  // A source may have been deleted here before the backup brought it back; its mark must not
  // outlive that.
  for (const Source& source : addedSources)
    if (tombstones.isDeleted(Tomb::source(source))) tombstones.revive(Tomb::source(source));
  tombstones.save();
}

void importMissingTexts(Preferences& prefs, const Json& texts, const SourceMapping& sources) {
  // The other import functions merge these. Without this list they would be copied as raw text
  // wherever they are absent here.
  const QStringList merged{Backup::settingsKey, Backup::profilesKey, Backup::deletedKey,
                           Backup::revivedKey};
  for (const auto& [name, text] : texts.items()) {
    const QString key = sources.localKey(QString::fromStdString(name));
    // A document may name any key, so the test that the export makes is repeated, on the
    // translated key.
    if (!text.is_string() || !Backup::belongsToHousehold(key) || merged.contains(key)) continue;
    if (!prefs.contains(key))
      prefs.setText(key, sources.localText(json::text(text)));
    else if (Keys::holdsDatedEntries(key))
      prefs.setJson(key, DatedEntries::merged(SeenMarks(prefs.json(key)).toJson(),
                                              SeenMarks(decodedText(text)).toJson()));
  }
}

} // namespace

Json Backup::exportFrom(Store& store, Purpose purpose) {
  const Preferences& prefs = store.preferences();
  Json texts = Json::object();
  for (const QString& key : prefs.keys())
    if (const auto text = prefs.text(key);
        text && belongsToHousehold(key) && !CredentialVault::isSealed(*text))
      Stored::append(texts, key, *text);

  // Has to run after the loop above: assigning by key replaces the raw text copied there. For the
  // settings that matters most, as the raw text isn't filtered by purpose.
  const auto put = [&](QLatin1StringView key, const Json& value) {
    texts[key.data()] = json::dump(value);
  };
  put(settingsKey, exportedSettings(store, purpose));
  put(deletedKey, store.tombstones().all().deletedAsJson());
  put(revivedKey, store.tombstones().all().revivedAsJson());
  return {{"kind", backupKind},
          {"schema", backupSchema},
          {"created", Clock::now().toString(u"yyyy-MM-ddTHH:mm:ss.zzz")},
          {"sources", Stored::arrayOf(store.sources().all())},
          {"prefs", std::move(texts)}};
}

// The kind is tested before the schema, so a foreign file with a high number isn't called newer.
// Schemas 1 and 2 pass, 3 gives `Newer`, and a document without an object of preferences is
// `Foreign`.
Backup::Verdict Backup::judge(const Json& document) {
  if (json::at(document, "kind") != backupKind) return Verdict::Foreign;
  if (json::integer(json::at(document, "schema")) > backupSchema) return Verdict::Newer;
  return json::at(document, "prefs").is_object() ? Verdict::Good : Verdict::Foreign;
}

bool Backup::importInto(Store& store, const Json& document) {
  if (judge(document) != Verdict::Good) return false;
  const Json& texts = json::at(document, "prefs");
  const SourceMapping sources(Stored::listOf<Source>(json::at(document, "sources")),
                              store.sources().all());
  importDeletions(store, texts, sources.added());
  store.sources().replaceAll(store.sources().all() + sources.added());
  importMissingTexts(store.preferences(), texts, sources);
  // Needs the deletions merged above, by which it dates the profiles that come back.
  importProfiles(store, decodedText(json::at(texts, QString(profilesKey))));
  importSettings(store, decodedText(json::at(texts, QString(settingsKey))), sources);
  emit store.dataReplaced();
  store.notifyAndPush(Topic::All);
  return true;
}
