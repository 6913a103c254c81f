/*
 * Counts the living holders and tells the system only when the first appears and when the last
 * goes. On Windows that is a direct call. Elsewhere a worker calls the screen saver service over
 * the session bus, so a slow desktop doesn't hold up the interface.
 */
#include "playback/screen/display_awake.h"

#ifdef Q_OS_WIN
#include <qt_windows.h>
#else
#include "base/worker.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusReply>
#endif

namespace {

int holders = 0;

#ifdef Q_OS_WIN

void tellSystem(bool awake) {
  // ES_CONTINUOUS makes the request last until the next such call, and alone it withdraws the
  // earlier one. The state belongs to the calling thread, so both calls must come from the same
  // one.
  SetThreadExecutionState(ES_CONTINUOUS | (awake ? ES_DISPLAY_REQUIRED | ES_SYSTEM_REQUIRED : 0));
}

#else

QDBusMessage callScreenSaver(const QString& method, const QVariantList& arguments) {
  const auto service = u"org.freedesktop.ScreenSaver"_qs;
  auto call =
      QDBusMessage::createMethodCall(service, u"/org/freedesktop/ScreenSaver"_qs, service, method);
  call.setArguments(arguments);
  return QDBusConnection::sessionBus().call(call, QDBus::Block, 2000);
}

void tellSystem(bool awake) {
  // Without a desktop session, asking for its bus would start one.
  if (qEnvironmentVariableIsEmpty("DBUS_SESSION_BUS_ADDRESS")) return;
  // The calls block and must keep their order. The desktop forgets a process that ends.
  static auto* const worker = new Worker(u"display-awake"_qs);
  worker->post([awake] {
    // Used only on the worker, where an Inhibit has finished before its UnInhibit looks for the
    // cookie.
    static std::optional<uint> cookie;
    if (awake) {
      const QDBusReply<uint> reply =
          callScreenSaver(u"Inhibit"_qs, {u"Tavlo"_qs, u"Playing video"_qs});
      // After a failed call there is no cookie, and the later release sends nothing.
      if (reply.isValid()) cookie = reply.value();
    } else if (const auto held = std::exchange(cookie, std::nullopt)) {
      callScreenSaver(u"UnInhibit"_qs, {*held});
    }
  });
}

#endif

} // namespace

DisplayAwake::DisplayAwake() {
  if (holders++ == 0) tellSystem(true);
}

DisplayAwake::~DisplayAwake() {
  if (--holders == 0) tellSystem(false);
}

bool DisplayAwake::isHeld() { return holders > 0; }
