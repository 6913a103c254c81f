#pragma once

#include "base/json.h"

#include <array>
#include <vector>

/// Every setting there is: `settings.get(setting::subPos)`. Its stored name, its default and its
/// traits stand in setting_keys.cpp, and nowhere else. Not for use during static initialisation.
namespace setting {

enum Trait : unsigned {
  Synced = 1,       ///< part of the account's cloud copy
  Secret = 2,       ///< lies in the vault: never in the document, nor in a backup
  Silent = 4,       ///< no screen watches it: it notifies nobody, and is saved a moment later
  Preset = 8,       ///< stands in the document, and so in the cloud copy, before anybody has set it
  DeviceLocal = 16, ///< describes this computer or its room: never taken from a backup
  ListInText = 32,  ///< a JSON list as text, whose elements have an "id"
};

template <class T> struct Key {
  QString name;
  T absent; ///< what it reads as while it is absent, null or of another type

  /// For the key that `StoreEvents::settingChanged` gives.
  bool operator==(const QString& other) const { return name == other; }
};

template <class T> struct Family {
  Key<T> pattern; ///< with "%1" and "%2" for the owners

  template <class... Owners> Key<T> of(const Owners&... owners) const {
    return {pattern.name.arg(owners...), pattern.absent};
  }
};

/// A setting, or a family of them, for those who go through all.
struct Declaration {
  QString name;
  Json absent;
  unsigned traits = 0;
};
const std::vector<Declaration>& declarations();
/// In the order of their declaration, which for `Synced` is that of the cloud copy.
QStringList namesWith(Trait trait);
/// Also for a member of a family. A name that nobody has declared has no trait.
bool has(const QString& name, Trait trait);

// Look and language
extern const Key<QString> lang;  ///< a language's code, or "auto"
extern const Key<QString> theme; ///< the palette of profiles that have none
extern const Key<QString> customAccent;
extern const Key<bool> seasonalTheme;
extern const Key<bool> seasonalFx;
extern const Key<QString> uiMode; ///< "dark", "light" or "auto"
extern const Key<bool> comfortMode;
extern const Key<bool> focusStrong;
extern const Key<double> textScale;
extern const Key<bool> filmGrain;
extern const Key<bool> ambientAccent;
extern const Key<QString> posterSize; ///< "s", "m" or "l"
extern const Key<bool> homeImmersive;
extern const Key<int> screensaverMin; ///< 0 for none
extern const Key<bool> uiClock;
extern const Key<bool> uiSounds;
extern const Key<bool> uiHaptics;
extern const Key<QString> weatherPlace;

// What the program has learned about this computer
extern const Key<QString> perfMode;          ///< "auto", "high" or "low"
extern const Key<QString> perfDegraded;      ///< the version in which that happened
extern const Key<QString> deviceTuned;       ///< likewise
extern const Key<QString> hwdecDirectBroken; ///< likewise
extern const Key<Json> hwdecZeroCopyBroken;

// Subtitle service
extern const Key<QString> osKey;
extern const Key<QString> osUser;
extern const Key<QString> osPass;
extern const Key<QString> osLang; ///< codes, joined by ","

// Playback
extern const Key<bool> autoplayNext;
extern const Key<bool> preloadBg;
extern const Key<bool> preferAd; ///< audio description
extern const Key<bool> liveTimeshift;
extern const Key<QString> maxQuality; ///< "auto", "1080", "720" or "sd"
extern const Key<QString> prefLang;   ///< of a title's versions: "any", "vf" or "vo"
extern const Key<QString> prefAudioLang;
extern const Key<QString> prefSubLang;
extern const Key<bool> audioNormalize;
extern const Key<bool> audioPassthrough;
extern const Key<bool> playerShowClock;
extern const Key<bool> playerSoftwareDecode;
extern const Key<int> seekStep; ///< seconds, one of `seekSteps`
inline constexpr std::array seekSteps{5, 10, 15, 30, 60, 90};
extern const Key<Json> noPause; ///< the smart start's memory
extern const Key<QString> lastCastCode;

// Browsing
extern const Key<bool> searchAllSources;
extern const Key<bool> hoverPreview; ///< nobody reads it here: it is part of the account's copy
extern const Key<bool> feedAutoplay; ///< likewise
extern const Key<QString> favSort;   ///< "recent", "az" or "rating"
extern const Key<bool> notifNewEpisodes;
extern const Key<bool> notifQuality;
extern const Key<bool> liveMosaic;
extern const Key<Json> liveFavOrder; ///< channel ids
extern const Key<QString> liveCountry;

// Subtitles
extern const Key<double> subScale;
extern const Key<QString> subColor;
extern const Key<double> subPos;
extern const Key<bool> subBg;
extern const Key<int> subWeight;

// Navigation
extern const Key<QString> navHidden; ///< sections, joined by ","
extern const Key<QString> navLastSlot;
extern const Key<QString> navStyle; ///< "capsule" or "sidebar"
extern const Key<bool> doubleBack;
extern const Key<QString> startScreen; ///< a section, or "last"
extern const Key<QString> lastSection;
extern const Key<bool> askProfile;

// Sports
extern const Key<QString> sportsDbKey;
extern const Key<QString> sportsFollowed; ///< teams

// Children. `ParentalRules` and `ScreenTime` tell what these mean now
extern const Key<int> kidsCurfew; ///< an hour; 0 for none
extern const Key<int> kidsDailyMinutes;
extern const Key<Json> kidsLimits;
extern const Key<Json> kidsCategoryOverrides;
extern const Key<int> kidsEpisodeLimit;
extern const Key<Json> ageLimits;

// Read and changed through `Arrangements`
extern const Key<Json> categoryPrefs;
extern const Key<Json> channelPrefs;

// This installation
extern const Key<bool> onboarded;
extern const Key<QString> diagConsent; ///< "yes", "no", or not answered
extern const Key<bool> telemetry;
extern const Key<bool> rankOptIn;
extern const Key<qint64> setupAt; ///< when the first source was set up
extern const Key<bool> firstPlaySent;
extern const Key<bool> profileScoped;         ///< that migration has run
extern const Key<bool> historySortedBySource; ///< likewise
extern const Key<Json> wellKnownNameServers;  ///< a list, see `ProgramName`

// One of each per owner: `setting::multiview.of(sourceId)`
extern const Family<QString> liveFormat;   ///< by server address
extern const Family<Json> multiview;       ///< by source
extern const Family<Json> liveResume;      ///< by profile and source
extern const Family<QString> guideAddress; ///< by source; see `GuideAddresses`
extern const Family<Json> homeOrder;       ///< row ids, by profile
extern const Family<Json> homeHidden;      ///< likewise
extern const Family<QString> listNudge;    ///< a week's number, by profile

} // namespace setting
