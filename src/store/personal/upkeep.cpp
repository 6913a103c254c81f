#include "store/personal/upkeep.h"

#include "store/personal/diary.h"
#include "store/personal/keys.h"

namespace {

/// What was kept per source goes to the first profile.
void scopeToProfile(Household& home) {
  const auto& profiles = home.profiles.all();
  const QString owner = profiles.isEmpty() ? u"default"_qs : profiles.first().id;
  for (const Source& source : home.sources.all()) {
    for (const auto subject : {Keys::favorites, Keys::history}) {
      const QString from = Keys::of(subject, source.id);
      const QString to = Keys::of(subject, source.id, owner);
      const auto text = home.prefs.text(from);
      if (text && !home.prefs.contains(to)) home.prefs.setText(to, *text);
      home.prefs.remove(from);
    }
  }
}

bool isOnHostOf(const QString& address, const Source& source) {
  const QString host = hostOf(source.url);
  return !host.isEmpty() && address.contains(host, Qt::CaseInsensitive);
}

/// Takes out of each source's history what was played from another one.
void sortHistoryBySource(Household& home) {
  for (const Source& source : home.sources.all()) {
    const QString key = home.key(Keys::history, source.id);
    const Json entries = home.prefs.json(key);
    Json kept = Json::array();
    for (Json entry : json::array(entries)) {
      const QString address = json::text(json::at(entry, "url"));
      const auto servedIt = [&](const Source& any) { return isOnHostOf(address, any); };
      if (!entry.is_object()) continue;
      if (!servedIt(source) && std::ranges::any_of(home.sources.all(), servedIt)) continue;
      entry["src"] = source.id;
      kept.push_back(std::move(entry));
    }
    if (kept.size() < json::array(entries).size())
      home.prefs.setJson(key, CredentialMarks(source).hideIn(kept));
  }
}

void runOnce(Household& home, const setting::Key<bool>& marker, void (*migration)(Household&)) {
  if (home.settings.get(marker)) return;
  migration(home);
  home.settings.set(marker, true);
}

} // namespace

void Upkeep::migrate(Household& home) {
  // Earlier versions remembered the names of all categories.
  for (const QString& key : home.prefs.keys(u"tavlo_catnames_"_qs)) home.prefs.remove(key);
  runOnce(home, setting::profileScoped, scopeToProfile);
  runOnce(home, setting::historySortedBySource, sortHistoryBySource);
}

void Upkeep::forgetSource(Household& home, const QString& sourceId) {
  // By prefix, so that the data of removed profiles go too; but "a_b" is not a part of "a".
  for (const auto subject : Keys::perSourceAndProfile) {
    for (const QString& key : home.prefs.keys(Keys::prefixOf(subject, sourceId))) {
      const bool isAnothers = std::ranges::any_of(home.sources.all(), [&](const Source& other) {
        return other.id.size() > sourceId.size() &&
               key.startsWith(Keys::prefixOf(subject, other.id));
      });
      if (!isAnothers) home.prefs.remove(key);
    }
  }
  for (const auto subject : {Keys::channelVolumes, Keys::guideShifts, Keys::titleIds})
    home.prefs.remove(Keys::of(subject, sourceId));
  home.prefs.remove(Keys::slowSource(sourceId));
  for (const QString& key : home.prefs.keys(Keys::renewed(sourceId) + u'_')) home.prefs.remove(key);

  home.settings.remove(setting::guideAddress.of(sourceId));
  home.settings.remove(setting::multiview.of(sourceId));
  for (const QString& key : home.settings.keys(u"live_resume_"_qs))
    if (key.endsWith(u'_' + sourceId)) home.settings.remove(key);
}

void Upkeep::forgetProfile(Household& home, const QString& profileId) {
  for (const QString& month : Diary::monthsIn(home.prefs.keys(), profileId))
    home.prefs.remove(Keys::of(Keys::diary, month, profileId));
}
