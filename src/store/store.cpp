#include "store/store.h"

#include "base/files.h"
#include "store/storage/durable_prefs_store.h"

Store& Store::get() {
  // Never destroyed: its timers must not outlive the application object in a static destructor.
  static Store* const store = new Store(Paths::data(), KeyService::ofSystem());
  return *store;
}

Store::Store(const QString& folder, std::shared_ptr<KeyService> keyService)
    : _prefs(std::make_unique<DurablePrefsStore>(folder + "/shared_preferences.json")),
      _vault(folder + "/vault", std::move(keyService)) {
  connect(this, &Store::sourceRemoved, this,
          [this](const Source& source) { detach(_cache.removeSource(source.id)); });
}

QCoro::Task<> Store::init() {
  if (_isReady) co_return;
  co_await _household.load();
  _device = DeviceIdentity::load(*_prefs);
  _isReady = true;
  notifyListeners(Topic::All);
}

QCoro::Task<bool> Store::flush() {
  if (!_isReady) co_return false; // the defaults must not take the place of unread settings
  _household.settings.save();
  co_await _lists.idle();
  const bool secretsAreKept = _household.secure.writeLeftovers();
  co_return co_await _prefs->flush() && secretsAreKept;
}
