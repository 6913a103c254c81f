/*
 * Turns JSON messages into length-prefixed protocol buffers on a TLS socket, and back. Once the
 * socket is encrypted, the connection message goes out and the beat starts; from then on arriving
 * bytes are gathered, cut into frames, and either answered here or passed on as `received`. The
 * silence counter ties both directions together: a beat raises it and a readable frame clears it.
 * `closed` only reports an ending; `hangUp` is what closes the socket and frees the object.
 */
#include "casting/cast_channel.h"

#include <QtEndian>
#include <protozero/pbf_reader.hpp>
#include <protozero/pbf_writer.hpp>

namespace {

constexpr auto heartbeatSpace = "urn:x-cast:com.google.cast.tp.heartbeat";
constexpr Millis beatPeriod = 5s;
// The fourth beat in a row without a frame gives up, so 15 to 20 seconds after the last one.
constexpr int mostSilentBeats = 3;
constexpr quint32 largestCastFrame = 64 * 1024;

// These numbers go over the wire, so the order counts: from 1 on, SpaceField is 4 and PayloadField
// is 6.
enum CastField : protozero::pbf_tag_type {
  VersionField = 1,
  SourceField,
  DestinationField,
  SpaceField,
  PayloadTypeField,
  PayloadField,
};

} // namespace

CastChannel::CastChannel(const CastDevice& device) {
  // Receivers sign their own certificates: there is nothing to check one against.
  _socket.setPeerVerifyMode(QSslSocket::VerifyNone);
  connect(&_socket, &QSslSocket::encrypted, this, &CastChannel::greet);
  connect(&_socket, &QSslSocket::readyRead, this, &CastChannel::readFrames);
  // Queued, so that an error raised while the constructor still connects is reported only after
  // the maker has attached its handlers.
  connect(&_socket, &QSslSocket::errorOccurred, this, &CastChannel::closed, Qt::QueuedConnection);
  connect(&_socket, &QSslSocket::disconnected, this, &CastChannel::closed, Qt::QueuedConnection);
  _socket.connectToHostEncrypted(device.host.toString(), device.port);
}

void CastChannel::greet() {
  send(platform, connectionSpace, {{"type", "CONNECT"}});
  _heartbeat.every(beatPeriod, [this] { beat(); });
  emit connected();
}

void CastChannel::beat() {
  if (++_silentBeats > mostSilentBeats)
    emit closed();
  else
    send(platform, heartbeatSpace, {{"type", "PING"}});
}

void CastChannel::send(const std::string& destination, const std::string& space,
                       const Json& payload) {
  // Dropped without a word before encryption stands and after the connection is lost, so callers
  // such as `hangUp` needn't ask first.
  if (_socket.state() != QAbstractSocket::ConnectedState || !_socket.isEncrypted()) return;
  std::string message;
  protozero::pbf_writer writer(message);
  writer.add_enum(VersionField, 0);
  writer.add_string(SourceField, "sender-0");
  writer.add_string(DestinationField, destination);
  writer.add_string(SpaceField, space);
  writer.add_enum(PayloadTypeField, 0); // text
  writer.add_string(PayloadField, json::bytes(payload).toStdString());

  // The prefix doesn't count itself: a message of 300 bytes starts with 00 00 01 2C and takes 304
  // bytes.
  QByteArray size(4, 0);
  qToBigEndian(quint32(message.size()), size.data());
  _socket.write(size + QByteArray::fromStdString(message));
}

void CastChannel::hangUp() {
  // Blocks this object's signals but not the socket's, so the owner hears nothing more while
  // `disconnected` still leads to the deletion below.
  blockSignals(true);
  send(platform, connectionSpace, {{"type", "CLOSE"}});
  connect(&_socket, &QSslSocket::disconnected, this, &QObject::deleteLater);
  // The way out when `disconnected` doesn't come, as with a socket that never got connected.
  // `deleteLater` also matters because a handler of `received` may hang up while `readFrames` is
  // still on the stack.
  _heartbeat.once(2s, [this] { deleteLater(); });
  _socket.disconnectFromHost();
}

void CastChannel::readFrames() {
  _unread += _socket.readAll();
  while (_unread.size() >= 4) {
    const auto size = qFromBigEndian<quint32>(_unread.constData());
    // Waits for the rest of a frame, but not for one over the limit, which would only pile up
    // bytes.
    if (size <= largestCastFrame && _unread.size() < 4 + qsizetype(size)) return;
    if (size > largestCastFrame || !take(_unread.sliced(4, size))) {
      // After a bad frame nobody knows where the next one starts, so the rest is dropped too.
      _unread.clear();
      return emit closed();
    }
    _unread.remove(0, 4 + size);
  }
}

// False only for a frame that isn't a readable protocol buffer. One whose payload isn't JSON is
// passed over and the channel stays open.
bool CastChannel::take(const QByteArray& frame) {
  std::string space, text;
  try {
    protozero::pbf_reader reader(frame.constData(), size_t(frame.size()));
    while (reader.next()) {
      // protozero reads a string only from a length-delimited field, so the wire type is checked
      // along with the tag.
      const bool isText = reader.wire_type() == protozero::pbf_wire_type::length_delimited;
      if (isText && reader.tag() == SpaceField)
        space = reader.get_string();
      else if (isText && reader.tag() == PayloadField)
        text = reader.get_string();
      else
        reader.skip();
    }
  } catch (const protozero::exception&) {
    return false;
  }

  // Any readable frame counts as a sign of life, not just a PONG.
  _silentBeats = 0;
  const auto payload = json::parse(QByteArray::fromStdString(text));
  if (!payload) return true;
  const QString type = json::text(json::at(*payload, "type"));
  if (space == heartbeatSpace && type == u"PING")
    send(platform, heartbeatSpace, {{"type", "PONG"}});
  else if (space == connectionSpace && type == u"CLOSE")
    emit closed();
  else
    emit received(space, *payload);
  return true;
}
