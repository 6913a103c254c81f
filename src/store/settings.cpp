/*
 * Holds the settings in one JSON map and carries out what a change brings with it. A change made
 * here is counted, marked for the cloud copy, saved, announced and pushed, as far as its traits
 * ask for it; a value adopted from the cloud is only counted, saved and announced. Secrets live in
 * the map beside the rest, but each save takes them out of the document and hands them to the
 * secure store.
 */
#include "store/settings.h"

#include "store/storage/stored_json.h"
#include "store/storage/unreadable.h"
#include "store/sync/synced_entries.h"

namespace {

const QString documentKey = u"tavlo_settings_v1"_qs;

Json defaults() {
  Json values = Json::object();
  for (const auto& [name, absent, traits] : setting::declarations())
    if (traits & setting::Preset) Stored::append(values, name, absent);
  return values;
}

Topics topicsOf(const QString& key) {
  if (key == setting::categoryPrefs) return Topic::Arrangements | Topic::Audience;
  if (key == setting::channelPrefs) return Topic::Arrangements;
  if (key == setting::liveFavOrder) return Topic::Favorites;
  if (key == setting::kidsCategoryOverrides || key == setting::ageLimits) return Topic::Audience;
  return Topic::Settings;
}

QString secureKeyOf(const QString& key) { return "tavlo_setting_" + key; }

} // namespace

Settings::Settings(Preferences& prefs, SecureStore& secure, StoreEvents& events)
    : _prefs(prefs), _secure(secure), _events(events), _dirty(prefs), _values(defaults()) {}

QCoro::Task<> Settings::load() {
  _values = defaults();
  // The document is laid over the presets, so a preset that it doesn't know yet still gets its
  // value.
  _values.update(readOrKeepAside(_prefs, documentKey, Json::value_t::object));
  _dirty.load();
  const auto typedLast = [](const QString&, const QString& twin) { return twin; };
  // What was read is noted as saved, too, so that the next save doesn't write it again.
  for (const QString& key : setting::namesWith(setting::Secret))
    if (const auto secret = co_await _secure.read(secureKeyOf(key), typedLast))
      _values[key.toStdString()] = _savedCredentials[key] = *secret;
  ++_revision;
}

bool Settings::get(const setting::Key<bool>& key) const {
  return json::boolean(value(key.name), key.absent);
}

int Settings::get(const setting::Key<int>& key) const {
  return int(Stored::whole(value(key.name)).value_or(key.absent));
}

qint64 Settings::get(const setting::Key<qint64>& key) const {
  return Stored::whole(value(key.name)).value_or(key.absent);
}

double Settings::get(const setting::Key<double>& key) const {
  const Json& stored = value(key.name);
  return stored.is_number() ? stored.get<double>() : key.absent;
}

QString Settings::get(const setting::Key<QString>& key) const {
  const Json& stored = value(key.name);
  return stored.is_string() ? json::text(stored) : key.absent;
}

QStringList Settings::keys(const QString& prefix) const {
  QStringList found;
  for (const auto& entry : _values.items())
    if (const auto key = QString::fromStdString(entry.key()); key.startsWith(prefix)) found << key;
  return found;
}

void Settings::set(const QString& key, Json value) {
  // The first use of a key creates it as null, which is then the value before.
  const Json before = std::exchange(_values[key.toStdString()], std::move(value));
  announce(key, before);
}

void Settings::remove(const QString& key) {
  // A copy, since the entry it comes from is erased next.
  const Json before = value(key);
  if (_values.erase(key.toStdString()) > 0) announce(key, before);
}

void Settings::announce(const QString& key, const Json& before) {
  ++_revision;
  // The new value can be read at once. Any save in the meantime takes it along, as the whole map
  // is written.
  if (setting::has(key, setting::Silent)) return _saveTimer.once(1500ms, [this] { save(); });

  const bool isSynced = setting::has(key, setting::Synced);
  if (isSynced) _dirty.mark(key, SyncedEntries::changed(key, before, value(key)));
  saveAndTell(key);
  if (isSynced) _events.push();
}

void Settings::adopt(const QString& key, Json value) {
  _values[key.toStdString()] = std::move(value);
  ++_revision;
  saveAndTell(key);
}

void Settings::resetSynced() {
  const QStringList synced = setting::namesWith(setting::Synced);
  const Json presets = defaults();
  for (const QString& key : synced) {
    _values = Stored::with(_values, key, json::at(presets, key));
    // Removed here as well as in `saveCredential`, which sees no change in a secret that couldn't
    // be read at the start and would leave it in place.
    if (setting::has(key, setting::Secret)) _secure.remove(secureKeyOf(key));
  }
  ++_revision;
  _dirty.clear();
  // A loop of its own: listeners hear of the first key only when all of them are reset.
  for (const QString& key : synced) saveAndTell(key);
}

void Settings::saveAndTell(const QString& key) {
  save();
  emit _events.settingChanged(key);
  _events.notifyListeners(topicsOf(key));
}

void Settings::save() {
  _saveTimer.stop();
  // A copy, so that the secrets stay readable in the map.
  Json document = _values;
  for (const QString& key : setting::namesWith(setting::Secret)) {
    saveCredential(key);
    document.erase(key.toStdString());
  }
  _prefs.setJson(documentKey, document);
}

// Only a change is written: an entry that couldn't be read in this run must not be deleted.
void Settings::saveCredential(const QString& key) {
  const QString secret = get(setting::Key<QString>{key, {}});
  // Notes the new value and compares it with the old one in a single step.
  if (std::exchange(_savedCredentials[key], secret) == secret) return;
  if (secret.isEmpty())
    _secure.remove(secureKeyOf(key));
  else
    _secure.write(secureKeyOf(key), secret);
}
