#pragma once

#include "store/audience.h"
#include "store/device_identity.h"
#include "store/display_state.h"
#include "store/info_cache.h"
#include "store/parental/parental_rules.h"
#include "store/parental/screen_time.h"
#include "store/personal/arrangements.h"
#include "store/personal/channel_data.h"
#include "store/personal/diary.h"
#include "store/personal/guide_addresses.h"
#include "store/personal/kept_of_source.h"
#include "store/personal/list_reminder.h"
#include "store/personal/playback_notes.h"
#include "store/personal/profile_notes.h"

/// The household's state. It hands out the modules that hold it, and is the sender of their signals
/// (`Store::changed` and the others of `StoreEvents`). A change is in memory when its call returns,
/// and on the disk a moment later. Interface thread only.
class Store : public StoreEvents {
public:
  /// The one of the process, in the data folder.
  static Store& get();
  /// With the state in `folder`.
  explicit Store(const QString& folder, std::shared_ptr<KeyService> keyService = nullptr);

  /// Reads the stored state. Awaited once, before anything else; unreadable data never stop it.
  QCoro::Task<> init();
  bool isReady() const { return _isReady; }
  /// Writes whatever is pending without further delay. True once all of it is on the disk.
  QCoro::Task<bool> flush();

  Settings& settings() { return _household.settings; }
  SourceList& sources() { return _household.sources; }
  ProfileList& profiles() { return _household.profiles; }
  Tombstones& tombstones() { return _household.tombstones; }
  DisplayState& display() { return _display; }
  ParentalRules& parental() { return _parental; }
  ScreenTime& screenTime() { return _screenTime; }

  WatchHistory& history() { return _history; }
  Diary& diary() { return _diary; }
  Favorites& favorites() { return _favorites; }
  CustomLists& lists() { return _lists; }
  ListReminder& listReminder() { return _listReminder; }
  ChannelData& channels() { return _channels; }
  TitleIds& titleIds() { return _household.titleIds; }
  KeptOfSource kept(const Source& source, MediaKind kind) const {
    return {_household, source, kind};
  }
  Arrangements& arrangements() { return _arrangements; }
  GuideAddresses& guideAddresses() { return _guideAddresses; }
  PlaybackNotes& playbackNotes() { return _playbackNotes; }
  ProfileNotes& profileNotes() { return _profileNotes; }

  /// For the small state of other services. No secrets: those go to `secure`.
  Preferences& preferences() { return *_prefs; }
  SecureStore& secure() { return _household.secure; }
  /// Answers of services, which can be asked for again.
  InfoCache& cache() { return _cache; }
  const DeviceIdentity& device() const { return _device; }

private:
  std::unique_ptr<Preferences> _prefs;
  InfoCache _cache{*_prefs};
  CredentialVault _vault;
  Household _household{*_prefs, _vault, *this};
  DisplayState _display{_household};
  ParentalRules _parental{_household};
  ScreenTime _screenTime{_household};
  WatchHistory _history{_household};
  Diary _diary{_household};
  Favorites _favorites{_household};
  CustomLists _lists{_household};
  ListReminder _listReminder{_household, _favorites, _lists, _history};
  ChannelData _channels{_household};
  Arrangements _arrangements{_household};
  GuideAddresses _guideAddresses{_household};
  PlaybackNotes _playbackNotes{_household};
  ProfileNotes _profileNotes{_household};
  DeviceIdentity _device;
  bool _isReady = false;
};
