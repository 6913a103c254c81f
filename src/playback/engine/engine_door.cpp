/*
 * Gives the engine a local address and answers each connection to it with a redirect to wherever
 * the stream lies at that moment. The token in the path finds the door, addressFor() asks its
 * porter, and directionsOf() turns the answer into a 302, or a 403 when there is none. Beside
 * that, onLog() gathers what the log tells of breaks and refusals, and errandFrom() uses it up to
 * say why the next connection is made.
 */
#include "playback/engine/engine_door.h"

#include "base/http_server.h"
#include "base/pattern.h"
#include "base/random_token.h"

#include <QFileInfo>
#include <QUrl>
#include <map>

namespace {

QCoro::Task<ServedReply> directionsOf(QCoro::Task<QString> porter) {
  const QString address = co_await std::move(porter);
  if (address.isEmpty()) co_return ServedReply::empty(403);
  ServedReply reply = ServedReply::empty(302);
  // As the engine itself would write it: what is escaped already stays as it is.
  reply.setHeader("Location",
                  address.toUtf8().toPercentEncoding(":/?#[]@!$&'()*+,;=").replace("%25", "%"));
  co_return reply;
}

QCoro::Task<QString> nowhere() { co_return QString(); }

} // namespace

/// They all lie behind one port.
struct EngineDoor::Doors {
  Doors() { server.listen(); }

  std::map<QString, EngineDoor*> all;
  HttpServer server{[this](HttpCall& call) {
    const auto door = all.find(call.request().path().section(u'/', 1, 1));
    return directionsOf(door == all.end() ? nowhere() : door->second->addressFor(call.request()));
  }};
};

EngineDoor::Doors& EngineDoor::doors() {
  // Never freed, so that a door destroyed during exit still finds the map it erases itself from.
  static auto* const doors = new Doors;
  return *doors;
}

EngineDoor::EngineDoor(Porter porter) : _token(randomToken()), _porter(std::move(porter)) {
  doors().all.emplace(_token, this);
}

EngineDoor::~EngineDoor() { doors().all.erase(_token); }

QCoro::Task<QString> EngineDoor::addressFor(const ServedRequest& request) {
  // Once true it stays so until openFor(): a request for /token/part1.ts at a door opened as
  // /token/stream.m3u8 turns away all that follow.
  _holdsList = _holdsList || request.path() != _path;
  return _holdsList ? nowhere() : _porter(request.rangeStart().value_or(0));
}

QString EngineDoor::openFor(const QString& url) {
  _from = _carried = 0;
  _brokenAt.reset();
  _isRefused = _hasServed = false;
  const QString suffix = QFileInfo(QUrl(url).path()).suffix();
  _path = u"/%1/stream%2"_qs.arg(_token, suffix.isEmpty() ? QString() : u'.' + suffix);
  _holdsList = false;
  return doors().server.address() + _path;
}

bool EngineDoor::isDoor(const QString& address) {
  return address.startsWith(doors().server.address() + u'/');
}

void EngineDoor::onLog(const QString& text) {
  static const Pattern again(uR"(Will reconnect at (\d+) in (\d+) second)");
  static const Pattern refusal(u"HTTP error|^tcp: .*failed|resolve hostname");
  if (refusal.test(text)) _isRefused = true;
  const auto found = again.match(text);
  if (!found) return;
  _brokenAt = found.view(1).toLongLong();
  // The pause grows with every try that brings nothing.
  const bool hasJustServed = *_brokenAt > 0 && found.view(2) == u"0";
  _hasServed = _hasServed || hasJustServed;
  if (hasJustServed) _isRefused = false;
}

EngineDoor::Errand EngineDoor::errandFrom(qint64 from) {
  const auto brokenAt = std::exchange(_brokenAt, std::nullopt);
  const bool isRefused = std::exchange(_isRefused, false);
  // A connection that began at byte 1000 and broke at 5000 carried 4000. Without a break the
  // number means nothing.
  _carried = brokenAt.value_or(0) - std::exchange(_from, from);
  if (!brokenAt) return Errand::Begin;
  // One that is closed before it has brought a byte may have been cut as well.
  return isRefused || !_hasServed ? Errand::Insist : Errand::TakeUp;
}
