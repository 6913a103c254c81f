/*
 * Guards stored JSON of the wrong type from being overwritten, by copying its text to a second
 * key.
 */
#include "store/storage/unreadable.h"

#include "base/app_log.h"
#include "base/pattern.h"
#include "store/storage/storage_reports.h"

QString unreadableKey(const QString& key) { return "tavlo_unreadable_" + key; }

void reportUnreadable(const QString& key) {
  // For example, "notes_3f9a1c" is reported as "notes_*".
  static const Pattern id(u"_[0-9a-f-]{6,}");
  const QString masked = id.replaced(key, u"_*");
  AppLog::add("store", masked + " can't be read, and is kept aside");
  StorageReports::get().noteUnreadable(masked);
}

Json readOrKeepAside(Preferences& prefs, const QString& key, Json::value_t type) {
  Json value = prefs.json(key);
  if (value.type() == type) return value;
  // An existing copy is left alone, so the first unreadable text is the one kept.
  if (const auto text = prefs.text(key); text && !prefs.contains(unreadableKey(key))) {
    prefs.setText(unreadableKey(key), *text);
    reportUnreadable(key);
  }
  return Json(type);
}
