#pragma once

#include "store/audience.h"
#include "store/device_identity.h"
#include "store/display_state.h"
#include "store/info_cache.h"
#include "store/parental/parental_rules.h"
#include "store/parental/screen_time.h"
#include "store/personal/arrangements.h"
#include "store/personal/channel_data.h"
#include "store/personal/guide_addresses.h"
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

  Settings& settings() { return _home.settings; }
  SourceList& sources() { return _home.sources; }
  ProfileList& profiles() { return _home.profiles; }
  Tombstones& tombstones() { return _home.tombstones; }
  DisplayState& display() { return _display; }
  ParentalRules& parental() { return _parental; }
  ScreenTime& screenTime() { return _screenTime; }

  WatchHistory& history() { return _history; }
  Favorites& favorites() { return _favorites; }
  CustomLists& lists() { return _lists; }
  ListReminder& listReminder() { return _listReminder; }
  ChannelData& channels() { return _channels; }
  Arrangements& arrangements() { return _arrangements; }
  GuideAddresses& guideAddresses() { return _guideAddresses; }
  PlaybackNotes& playbackNotes() { return _playbackNotes; }
  ProfileNotes& profileNotes() { return _profileNotes; }

  /// For the small state of other services. No secrets: those go to `secure`.
  Preferences& preferences() { return *_prefs; }
  SecureStore& secure() { return _home.secure; }
  /// Answers of services, which can be asked for again.
  InfoCache& cache() { return _cache; }
  const DeviceIdentity& device() const { return _device; }

private:
  std::unique_ptr<Preferences> _prefs;
  InfoCache _cache{*_prefs};
  CredentialVault _vault;
  Household _home{*_prefs, _vault, *this};
  DisplayState _display{_home};
  ParentalRules _parental{_home};
  ScreenTime _screenTime{_home};
  WatchHistory _history{_home};
  Favorites _favorites{_home};
  CustomLists _lists{_home};
  ListReminder _listReminder{_home, _favorites, _lists, _history};
  ChannelData _channels{_home};
  Arrangements _arrangements{_home};
  GuideAddresses _guideAddresses{_home};
  PlaybackNotes _playbackNotes{_home};
  ProfileNotes _profileNotes{_home};
  DeviceIdentity _device;
  bool _isReady = false;
};
