#include "playback/engine/sound_return.h"

#include "base/worker.h"
#include "playback/engine/mpv_instance.h"

namespace {

/// A tenth of a second without a sound: a WAVE file, as the library takes it in place of one.
QByteArray silence() {
  return "hex://52494646640600005741564566"
         "6d74201000000001000100401f0000803e000002001000"
         "6461746140060000" +
         QByteArray(3200, '0');
}

/// Tries it out on an instance of its own. What the system lists as devices are partly mere names
/// for ways to some device, whether there is one or not.
bool opensDevice() {
  const MpvInstance engine = createMpv();
  if (!engine) return false;
  if (const auto output = qgetenv("TAVLO_AUDIO_OUTPUT"); !output.isEmpty())
    mpv_set_option_string(engine.get(), "ao", output.constData());
  const QByteArray address = silence();
  const char* load[] = {"loadfile", address.constData(), nullptr};
  if (mpv_initialize(engine.get()) < 0 || mpv_command(engine.get(), load) < 0) return false;
  for (;;) {
    const mpv_event_id event = mpv_wait_event(engine.get(), -1)->event_id;
    const std::unique_ptr<char, decltype(&mpv_free)> output(
        mpv_get_property_string(engine.get(), "current-ao"), &mpv_free);
    if (output) return true;
    if (event == MPV_EVENT_END_FILE || event == MPV_EVENT_SHUTDOWN) return false;
  }
}

} // namespace

std::function<QCoro::Task<bool>()> SoundReturn::findsDevice = [] {
  return inBackground(&opensDevice);
};

void SoundReturn::follow() {
  const QString& output = _link.observed().audioOutput;
  if (_isMeantSilent || output != u"null")
    _timer.stop();
  else if (!_timer.isActive())
    lookLater();
  if (!output.isEmpty() && output != u"null") _pauses.reset(); // it has none while it looks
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
