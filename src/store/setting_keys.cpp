/*
 * Declares the settings, and answers questions about their traits. Each declaration does two
 * things at once: it adds a row to one shared table and returns the typed key that callers use, so
 * that both hold the same name and default. The lookups at the end walk that table in the order of
 * declaration. This order therefore matters twice: it is the order in which names are listed, and
 * it decides which row answers for a name that several would cover.
 */
#include "store/setting_keys.h"

namespace setting {
namespace {

// Has to stand above the keys: the objects of a file are initialised from top to bottom, and each
// `declare` below adds to this one.
std::vector<Declaration> declared;

// The table keeps the default as JSON, the key keeps it in its own type. A default that is left
// out, or given as {}, is false, 0, an empty text or null.
template <class T> Key<T> declare(const char* name, T absent = {}, unsigned traits = 0) {
  declared.push_back({name, absent, traits});
  return {name, absent};
}

// A plain name must match in full. A family matches by what stands before its first "%":
// "multiview|%1" covers each name that begins with "multiview|".
bool covers(const Declaration& declaration, const QString& name) {
  const qsizetype owner = declaration.name.indexOf(u'%');
  return owner < 0 ? name == declaration.name
                   : name.startsWith(QStringView(declaration.name).first(owner));
}

} // namespace

const Key<QString> lang = declare<QString>("lang", "fr", Preset);
const Key<QString> theme = declare<QString>("theme", "cyan", Preset);
const Key<QString> customAccent = declare<QString>("custom_accent");
const Key<bool> seasonalTheme = declare<bool>("seasonal_theme");
const Key<bool> seasonalFx = declare<bool>("seasonal_fx");
const Key<QString> uiMode = declare<QString>("ui_mode", "dark", DeviceLocal);
const Key<bool> comfortMode = declare<bool>("comfort_mode");
const Key<bool> focusStrong = declare<bool>("focus_strong");
const Key<double> textScale = declare<double>("text_scale", 1);
const Key<bool> filmGrain = declare<bool>("film_grain", true, DeviceLocal);
const Key<bool> ambientAccent = declare<bool>("ambient_accent");
const Key<QString> posterSize = declare<QString>("poster_size", "m");
const Key<bool> homeImmersive = declare<bool>("home_immersive", true, DeviceLocal);
const Key<int> screensaverMin = declare<int>("screensaver_min");
const Key<bool> uiClock = declare<bool>("ui_clock");
const Key<bool> uiSounds = declare<bool>("ui_sounds", {}, DeviceLocal);
const Key<bool> uiHaptics = declare<bool>("ui_haptics", true);
const Key<QString> weatherPlace = declare<QString>("weather_place", {}, DeviceLocal);

const Key<QString> perfMode = declare<QString>("perf_mode", "auto", DeviceLocal);
const Key<QString> perfDegraded = declare<QString>("perf_degraded", {}, DeviceLocal);
const Key<QString> deviceTuned = declare<QString>("device_tuned", {}, DeviceLocal);
const Key<QString> hwdecDirectBroken =
    declare<QString>("hwdec_d3d11_direct_broken", {}, DeviceLocal);
const Key<Json> hwdecZeroCopyBroken = declare<Json>("hwdec_zero_copy_broken", {}, DeviceLocal);

// `Settings` reads and writes a `Secret` setting as a text, so one of another type would not reach
// the vault.
const Key<QString> osKey = declare<QString>("os_key", {}, Synced | Secret);
const Key<QString> osUser = declare<QString>("os_user", {}, Synced);
const Key<QString> osPass = declare<QString>("os_pass", {}, Synced | Secret);
// Without `Preset` this default stands only in the key and the table. It is what `get` answers,
// but a new document has no entry for it until somebody sets one.
const Key<QString> osLang = declare<QString>("os_lang", "fr,en", Synced);

const Key<bool> autoplayNext = declare<bool>("autoplay_next", true, Synced | Preset);
const Key<bool> preloadBg = declare<bool>("preload_bg", true);
const Key<bool> preferAd = declare<bool>("prefer_ad");
const Key<bool> liveTimeshift = declare<bool>("live_timeshift");
const Key<QString> maxQuality = declare<QString>("max_quality", "auto");
const Key<QString> prefLang = declare<QString>("pref_lang", "any");
const Key<QString> prefAudioLang = declare<QString>("pref_audio_lang");
const Key<QString> prefSubLang = declare<QString>("pref_sub_lang");
const Key<bool> audioNormalize = declare<bool>("audio_normalize");
const Key<bool> audioPassthrough = declare<bool>("audio_passthrough", {}, DeviceLocal);
const Key<bool> playerShowClock = declare<bool>("player_show_clock");
const Key<bool> playerSoftwareDecode = declare<bool>("player_software_decode", {}, DeviceLocal);
const Key<int> seekStep = declare<int>("seek_step", 10);
// `Settings` leaves its change handling early for `Silent`, before it looks at `Synced`. A setting
// with both traits would neither be marked as changed nor pushed.
const Key<Json> noPause = declare<Json>("no_pause", {}, Silent | DeviceLocal);
const Key<QString> lastCastCode = declare<QString>("last_cast_code", {}, DeviceLocal);

const Key<bool> searchAllSources = declare<bool>("search_all_sources", true, Synced | Preset);
const Key<bool> hoverPreview = declare<bool>("hover_preview", true, Synced | Preset);
const Key<bool> feedAutoplay = declare<bool>("feed_autoplay", true, Synced | Preset);
const Key<QString> favSort = declare<QString>("fav_sort", "recent");
const Key<bool> notifNewEpisodes = declare<bool>("notif_new_episodes", true);
const Key<bool> notifQuality = declare<bool>("notif_quality", true);
const Key<bool> liveMosaic = declare<bool>("live_mosaic");
const Key<Json> liveFavOrder = declare<Json>("live_fav_order");
const Key<QString> liveCountry = declare<QString>("live_country");

// `Preset` writes these defaults into the document itself. A later change of such a default
// reaches only documents that have no entry for it yet, since stored values are laid over the
// presets.
const Key<double> subScale = declare<double>("sub_scale", 1, Synced | Preset);
const Key<QString> subColor = declare<QString>("sub_color", "FFFFFF", Synced | Preset);
const Key<double> subPos = declare<double>("sub_pos", 24, Synced | Preset);
const Key<bool> subBg = declare<bool>("sub_bg", false, Synced | Preset);
const Key<int> subWeight = declare<int>("sub_weight", 600);

const Key<QString> navHidden = declare<QString>("nav_hidden", {}, Synced);
const Key<QString> navLastSlot = declare<QString>("nav_last_slot", "favoris", Synced);
const Key<QString> navStyle = declare<QString>("nav_style", "capsule");
const Key<bool> doubleBack = declare<bool>("double_back", true);
const Key<QString> startScreen = declare<QString>("start_screen", "home");
const Key<QString> lastSection = declare<QString>("last_section", "home", Silent | DeviceLocal);
const Key<bool> askProfile = declare<bool>("ask_profile", true, Synced | Preset);

const Key<QString> sportsDbKey = declare<QString>("sportsdb_key", {}, Synced | Secret);
const Key<QString> sportsFollowed = declare<QString>("sports_followed", {}, Synced | ListInText);

const Key<int> kidsCurfew = declare<int>("kids_curfew", {}, Synced);
// The 0 is written out because of `Preset`: a new document holds this entry, while the curfew
// above, which also reads as 0, has none.
const Key<int> kidsDailyMinutes = declare<int>("kids_daily_minutes", 0, Synced | Preset);
const Key<Json> kidsLimits = declare<Json>("kids_limits_v1", {}, Synced);
const Key<Json> kidsCategoryOverrides = declare<Json>("kids_cat_over_v1", {}, Synced);
const Key<int> kidsEpisodeLimit = declare<int>("kids_episode_limit", 0, Synced | Preset);
const Key<Json> ageLimits = declare<Json>("age_limits_v1", {}, Synced);

const Key<Json> categoryPrefs = declare<Json>("cat_prefs_v1", {}, Synced);
const Key<Json> channelPrefs = declare<Json>("chan_prefs_v1", {}, Synced);

const Key<bool> onboarded = declare<bool>("onboarded");
const Key<QString> diagConsent = declare<QString>("diag_consent", {}, DeviceLocal);
const Key<bool> telemetry = declare<bool>("telemetry", true, DeviceLocal);
const Key<bool> rankOptIn = declare<bool>("rank_opt_in", {}, DeviceLocal);
const Key<qint64> setupAt = declare<qint64>("setup_at", {}, DeviceLocal);
const Key<bool> firstPlaySent = declare<bool>("first_play_sent", {}, DeviceLocal);
const Key<bool> profileScoped = declare<bool>("profile_scoped_v2");
const Key<bool> historySortedBySource = declare<bool>("hist_src_migrated_v1");
const Key<Json> wellKnownNameServers = declare<Json>("well_known_name_servers", {}, Silent);

// Families come after the plain settings, because the first row that covers a name decides its
// traits. `of` fills in the owners: "live_resume_%1_%2" with "default" and "s1" becomes
// "live_resume_default_s1".
const Family<QString> liveFormat{declare<QString>("live_fmt|%1", "ts", Silent)};
const Family<Json> multiview{declare<Json>("multiview|%1", {}, Silent)};
const Family<Json> liveResume{declare<Json>("live_resume_%1_%2", {}, Silent)};
const Family<QString> guideAddress{declare<QString>("xmltv|%1")};
// This family and the next are both told by "home_" alone, so this row answers for the names of
// both. They need the same traits. "home_immersive" begins like them too, and gets its own traits
// only because its row comes first.
const Family<Json> homeOrder{declare<Json>("home_%1_order")};
const Family<Json> homeHidden{declare<Json>("home_%1_hidden")};
const Family<QString> listNudge{declare<QString>("list_nudge_%1")};

const std::vector<Declaration>& declarations() { return declared; }

// A family is listed by its pattern, "%1" included, and not by the names in use. `Settings` takes
// these names as they are to go through the synced and the secret settings, so a family with
// either trait would need handling of its own there.
QStringList namesWith(Trait trait) {
  QStringList names;
  for (const Declaration& declaration : declared)
    if (declaration.traits & trait) names << declaration.name;
  return names;
}

// For "multiview|s1" and `Silent`, no plain name is equal, the search reaches the pattern
// "multiview|%1", and its traits say yes.
bool has(const QString& name, Trait trait) {
  const auto found =
      std::ranges::find_if(declared, [&](const auto& any) { return covers(any, name); });
  return found != declared.end() && (found->traits & trait);
}

} // namespace setting
