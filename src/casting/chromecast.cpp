/*
 * Carries one cast from launch to end. `play` ends the cast before, opens a channel, waits until
 * the receiver reports the app, then waits for a provider line, and only then sends the LOAD.
 * Meanwhile the channel's signals may end the cast at any moment, so `play` looks after its waits
 * whether its turn still stands. The endings meet in `end`, which clears the shared state.
 */
#include "casting/chromecast.h"

#include "base/address.h"
#include "base/endpoints.h"
#include "casting/cast_channel.h"
#include "playback/ahead/preload.h"

namespace {

constexpr auto receiverSpace = "urn:x-cast:com.google.cast.receiver";
constexpr auto mediaSpace = "urn:x-cast:com.google.cast.media";
constexpr auto defaultMediaApp = "CC1AD845";
constexpr Millis longestCastStep = 10s;

} // namespace

Chromecast& Chromecast::get() {
  static auto* const cast = new Chromecast;
  return *cast;
}

bool Chromecast::isOffered() { return !Endpoints::get().castSearch.isEmpty(); }

QCoro::Task<QList<CastDevice>> Chromecast::discover() {
  return CastDiscovery::search(Endpoints::get().castSearch);
}

QCoro::Task<bool> Chromecast::play(CastDevice device, CastMedia media, LineAccount account,
                                   std::function<void()> leaveLine) {
  stop();
  if (!Address::isHttp(media.address)) co_return false;
  // Taken after `stop`, because `end` closes the turn that is current.
  const auto isCurrent = _cast.next();
  const LineClaim claim{account, LineUse::Cast, {}, media.title};

  auto isReady = co_await withTimeout(launch(device), longestCastStep);
  if (isCurrent() && isReady == true)
    isReady = co_await withTimeout(takeLine(claim, leaveLine), longestCastStep);
  // Asked before the failure below: once the turn has passed, the channel may belong to a later
  // `play`, and `stop` would end that one.
  if (!isCurrent()) co_return false;
  if (isReady != true) {
    stop();
    co_return false;
  }

  _lease.noteAsked();
  // The app is a destination of its own; the channel's greeting only connected to the platform.
  _channel->send(_app->transport, CastChannel::connectionSpace, {{"type", "CONNECT"}});
  request(_app->transport, mediaSpace,
          {{"type", "LOAD"}, {"autoPlay", true}, {"currentTime", 0}, {"media", media.toJson()}});
  co_return true;
}

Pending<bool> Chromecast::launch(const CastDevice& device) {
  _channel = new CastChannel(device);
  _deviceName = device.name;
  _launched = {};
  Preload::get().hold(this);
  // No context object is needed: this singleton outlives the channel, and `hangUp` blocks the
  // signals of an old one, so it can't end the next cast.
  QObject::connect(_channel, &CastChannel::closed, [this] { end(); });
  QObject::connect(_channel, &CastChannel::connected, [this] {
    request(CastChannel::platform, receiverSpace, {{"type", "LAUNCH"}, {"appId", defaultMediaApp}});
  });
  QObject::connect(_channel, &CastChannel::received,
                   [this](const std::string& space, const Json& payload) {
                     if (space != receiverSpace) return;
                     const QString type = json::text(json::at(payload, "type"));
                     if (type == u"LAUNCH_ERROR") end();
                     if (type == u"RECEIVER_STATUS") takeStatus(json::at(payload, "status"));
                   });
  return _launched;
}

void Chromecast::takeStatus(const Json& status) {
  for (const Json& app : json::array(json::at(status, "applications"))) {
    const auto member = [&app](const char* key) {
      return json::text(json::at(app, key)).toStdString();
    };
    if (member("appId") != defaultMediaApp || member("transportId").empty()) continue;
    if (_app && _app->session != member("sessionId")) break; // another sender has taken over
    _app = ReceiverApp{member("sessionId"), member("transportId")};
    return _launched.resolve(true);
  }
  // Until the app was first seen, its absence only means that it is still starting. Afterwards, a
  // missing app or another session's id ends the cast.
  if (_app) end();
}

Pending<bool> Chromecast::takeLine(const LineClaim& claim, const std::function<void()>& leaveLine) {
  ProviderLines& lines = ProviderLines::get();
  const QList<LineClaim> blockers = lines.blockers(claim.account, claim.use);
  // Called before the request, so that a line the viewer gives up can already be free when the
  // cast asks for one.
  if (leaveLine && std::ranges::count(blockers, LineUse::Viewer, &LineClaim::use) > 0) leaveLine();
  _lease = lines.request(claim, [this] { stop(); });
  return _lease.granted();
}

void Chromecast::request(const std::string& destination, const char* space, Json message) {
  message["requestId"] = ++_requests;
  _channel->send(destination, space, message);
}

// A receiver plays on when its sender merely goes away.
void Chromecast::stop() {
  // Must come before `end`, which forgets both the session and the channel.
  if (_app)
    request(CastChannel::platform, receiverSpace, {{"type", "STOP"}, {"sessionId", _app->session}});
  end();
}

void Chromecast::end() {
  // `closed` may come twice and `stop` may find no cast, so a repeated call does nothing.
  if (!_channel) return;
  _cast.end();
  std::exchange(_channel, nullptr)->hangUp();
  _deviceName.clear();
  _app.reset();
  // The turn has ended by now, so a `play` still waiting for the launch wakes to find itself
  // outdated and returns false without another `stop`.
  _launched.resolve(false);
  _lease.reset();
  Preload::get().release(this);
}
