#pragma once

#include <QString>

/// The subjects of personal data, as they stand in the keys of the preferences.
namespace Keys {

// Per source and profile.
constexpr QLatin1StringView favorites("fav");
constexpr QLatin1StringView history("hist");
constexpr QLatin1StringView upNext("upnext");
constexpr QLatin1StringView seen("seen");
constexpr QLatin1StringView recentChannels("recentch");
constexpr QLatin1StringView liveGroups("livegrp");
constexpr QLatin1StringView seriesTracks("series_tracks");
constexpr QLatin1StringView perSourceAndProfile[] = {favorites,      history,    upNext,      seen,
                                                     recentChannels, liveGroups, seriesTracks};
// Per source.
constexpr QLatin1StringView channelVolumes("chvol");
constexpr QLatin1StringView guideShifts("epg_shift");
constexpr QLatin1StringView titleIds("numbers");
// Per month and profile.
constexpr QLatin1StringView diary("diary");
// Per profile.
constexpr QLatin1StringView lists("lists");
constexpr QLatin1StringView listReminder("listseen");
constexpr QLatin1StringView badges("badges");
constexpr QLatin1StringView catalogRows("homerows");
constexpr QLatin1StringView kidsEpisodes("kids_eps");

inline QString beginningOf(QLatin1StringView subject) { return u"tavlo_"_qs + subject + u'_'; }
inline QString prefixOf(QLatin1StringView subject, const QString& owner) {
  return beginningOf(subject) + owner + u'_';
}
inline QString of(QLatin1StringView subject, const QString& owner) {
  return prefixOf(subject, owner) + u"v1"_qs;
}
inline QString of(QLatin1StringView subject, const QString& sourceId, const QString& profileId) {
  return of(subject, sourceId + u'_' + profileId);
}
/// For `DatedEntries`.
inline bool holdsDatedEntries(const QString& key) {
  return key.startsWith(beginningOf(seen)) || key.startsWith(beginningOf(diary));
}
inline QString downloads() { return u"tavlo_downloads_v2"_qs; }
inline QString reminders() { return u"tavlo_program_reminders_v1"_qs; }
inline QString sharedList() { return of(lists, u"shared"_qs); }
/// On which day its lists were fetched last.
inline QString renewed(const QString& sourceId) { return "tavlo_renewed_" + sourceId; }
inline QString slowSource(const QString& sourceId) { return "tavlo_slow_src_" + sourceId + "_v2"; }

} // namespace Keys
