#include "store/settings.h"

#include "store/storage/stored_json.h"
#include "store/storage/unreadable.h"

namespace {

const QString documentKey = u"tavlo_settings_v1"_qs;

/// These lie in the vault, not in the document.
const QStringList credentialKeys{"os_key", "os_pass", "sportsdb_key"};

/// The settings that are part of the account's cloud copy.
const QStringList syncedKeys{"os_key",
                             "os_user",
                             "os_pass",
                             "os_lang",
                             "autoplay_next",
                             "search_all_sources",
                             "hover_preview",
                             "feed_autoplay",
                             "sub_scale",
                             "sub_color",
                             "sub_pos",
                             "sub_bg",
                             "nav_hidden",
                             "nav_last_slot",
                             "ask_profile",
                             "sportsdb_key",
                             "sports_followed",
                             "kids_curfew",
                             "kids_daily_minutes",
                             "kids_limits_v1",
                             "kids_cat_over_v1",
                             "kids_episode_limit",
                             "age_limits_v1",
                             "cat_prefs_v1",
                             "chan_prefs_v1"};

Json defaults() {
  return {{"lang", "fr"},
          {"theme", "cyan"},
          {"autoplay_next", true},
          {"ask_profile", true},
          {"kids_daily_minutes", 0},
          {"kids_episode_limit", 0},
          {"search_all_sources", true},
          {"hover_preview", true},
          {"feed_autoplay", true},
          {"net_cache", 3000},
          {"sub_scale", 1.0},
          {"sub_color", "FFFFFF"},
          {"sub_pos", 24.0},
          {"sub_bg", false}};
}

bool isWatchedByUi(const QString& key) {
  return key != u"last_section" && key != u"no_pause" && !key.startsWith(u"multiview|") &&
         !key.startsWith(u"live_fmt|") && !key.startsWith(u"live_resume_");
}

QString secureKeyOf(const QString& key) { return "tavlo_setting_" + key; }

} // namespace

Settings::Settings(Preferences& prefs, SecureStore& secure, StoreEvents& events)
    : _prefs(prefs), _secure(secure), _events(events), _dirty(prefs), _values(defaults()) {}

QCoro::Task<> Settings::load() {
  _values = defaults();
  _values.update(readOrKeepAside(_prefs, documentKey, Json::value_t::object));
  _dirty.load();
  const auto typedLast = [](const QString&, const QString& twin) { return twin; };
  for (const QString& key : credentialKeys)
    if (const auto secret = co_await _secure.read(secureKeyOf(key), typedLast))
      _values[key.toStdString()] = _savedCredentials[key] = *secret;
  ++_revision;
}

bool Settings::flag(const QString& key, bool absent) const {
  return json::boolean(value(key), absent);
}

QString Settings::text(const QString& key, const QString& absent) const {
  return value(key).is_string() ? json::text(value(key)) : absent;
}

int Settings::integer(const QString& key, int absent) const {
  return int(stored::whole(value(key)).value_or(absent));
}

double Settings::number(const QString& key, double absent) const {
  return value(key).is_number() ? value(key).get<double>() : absent;
}

QStringList Settings::keys(const QString& prefix) const {
  QStringList found;
  for (const auto& entry : _values.items())
    if (const auto key = QString::fromStdString(entry.key()); key.startsWith(prefix)) found << key;
  return found;
}

void Settings::set(const QString& key, Json value, const QString& path) {
  _values[key.toStdString()] = std::move(value);
  announce(key, path);
}

void Settings::remove(const QString& key) {
  if (_values.erase(key.toStdString()) > 0) announce(key, {});
}

void Settings::announce(const QString& key, const QString& path) {
  ++_revision;
  if (!isWatchedByUi(key)) return _saveTimer.once(1500ms, [this] { save(); });

  const bool isSynced = syncedKeys.contains(key);
  if (isSynced) _dirty.mark(key, path);
  save();
  emit _events.settingChanged(key);
  _events.notifyListeners();
  if (isSynced) _events.push();
}

void Settings::save() {
  _saveTimer.stop();
  Json document = _values;
  for (const QString& key : credentialKeys) {
    saveCredential(key);
    document.erase(key.toStdString());
  }
  _prefs.setJson(documentKey, document);
}

// Only a change is written: an entry that couldn't be read in this run must not be deleted.
void Settings::saveCredential(const QString& key) {
  const QString secret = text(key);
  if (std::exchange(_savedCredentials[key], secret) == secret) return;
  if (secret.isEmpty())
    _secure.remove(secureKeyOf(key));
  else
    _secure.write(secureKeyOf(key), secret);
}
