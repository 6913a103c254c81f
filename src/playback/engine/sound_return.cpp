#include "playback/engine/sound_return.h"

#include "base/json.h"
#include "base/worker.h"
#include "playback/engine/mpv_instance.h"

namespace {

/// Asks an instance of its own: one that plays reads the list only once.
bool listsDevice() {
  const MpvInstance engine = createMpv();
  if (!engine || mpv_initialize(engine.get()) < 0) return false;
  const std::unique_ptr<char, decltype(&mpv_free)> list(
      mpv_get_property_string(engine.get(), "audio-device-list"), &mpv_free);
  // "alsa/default:CARD=PCH"; a driver that has found no device is listed by its bare name.
  const auto devices = json::parse(list ? list.get() : "");
  return devices && std::ranges::any_of(*devices, [](const Json& device) {
           return json::text(json::at(device, "name")).contains(u'/');
         });
}

} // namespace

std::function<QCoro::Task<bool>()> SoundReturn::findsDevice = [] {
  return inBackground(&listsDevice);
};

void SoundReturn::follow() {
  if (_isMeantSilent || _link.observed().audioOutput != u"null") {
    _timer.stop();
    _pauses.reset();
  } else if (!_timer.isActive()) {
    lookLater();
  }
}

void SoundReturn::lookLater() {
  _timer.once(_pauses.next(), [this] { detach(look()); });
}

QCoro::Task<> SoundReturn::look() {
  lookLater();
  const auto alive = _life.now();
  const bool mayReturn = co_await findsDevice();
  if (alive() && mayReturn && _timer.isActive()) _link.command({u"ao-reload"_qs});
}
