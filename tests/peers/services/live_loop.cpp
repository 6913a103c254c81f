/*
 * Turns a short clip into an endless broadcast, and thins it out for some programmes. The
 * constructor notes where the seconds start and how far the counters move in a round, from which
 * the loop can make a second on its own, in any order. The studio does keep state for each packet
 * id, so what it sends depends on the calls before.
 */
#include "peers/services/live_loop.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int packetSize = 188;
constexpr qint64 ticksPerSecond = 90'000;

int idOf(const quint8* packet) { return (packet[1] & 0x1f) << 8 | packet[2]; }
bool startsUnit(const quint8* packet) { return packet[1] & 0x40; }
bool hasAdaptation(const quint8* packet) { return packet[3] & 0x20; }
bool hasPayload(const quint8* packet) { return packet[3] & 0x10; }

/// A presentation or decoding time: 33 bits in five bytes, between marker bits.
void shiftTimestamp(quint8* at, qint64 ticks) {
  const qint64 time =
      (qint64(at[0] & 0x0e) << 29 | at[1] << 22 | (at[2] & 0xfe) << 14 | at[3] << 7 | at[4] >> 1) +
      ticks;
  // The mask keeps the bits around the time, and whatever rises above 33 bits falls away, so a
  // late time wraps round.
  at[0] = quint8((at[0] & 0xf1) | (time >> 29 & 0x0e));
  at[1] = quint8(time >> 22);
  at[2] = quint8(time >> 14 | 1);
  at[3] = quint8(time >> 7);
  at[4] = quint8(time << 1 | 1);
}

/// The programme clock reference: 33 bits from the start of five bytes.
void shiftClock(quint8* at, qint64 ticks) {
  const qint64 time =
      (qint64(at[0]) << 25 | at[1] << 17 | at[2] << 9 | at[3] << 1 | at[4] >> 7) + ticks;
  at[0] = quint8(time >> 25);
  at[1] = quint8(time >> 17);
  at[2] = quint8(time >> 9);
  at[3] = quint8(time >> 1);
  at[4] = quint8((at[4] & 0x7f) | time << 7);
}

/// The picture, sound or text that starts in a packet; null for a table.
quint8* elementaryUnit(quint8* packet) {
  if (!startsUnit(packet)) return nullptr;
  // The adaptation field's length byte doesn't count itself: with a length of 7, the unit starts
  // at byte 12.
  quint8* unit = packet + 4 + (hasAdaptation(packet) ? packet[4] + 1 : 0);
  return unit[0] == 0 && unit[1] == 0 && unit[2] == 1 ? unit : nullptr;
}

void shiftPacket(quint8* packet, qint64 ticks) {
  // With a length of 0 there is no flags byte, and byte 5 already lies behind the field.
  const bool hasClock = hasAdaptation(packet) && packet[4] > 0 && (packet[5] & 0x10);
  if (hasClock) shiftClock(packet + 6, ticks);
  quint8* unit = elementaryUnit(packet);
  if (!unit) return;
  if (unit[7] & 0x80) shiftTimestamp(unit + 9, ticks);
  if (unit[7] & 0x40) shiftTimestamp(unit + 14, ticks);
}

} // namespace

LiveLoop::LiveLoop(QByteArray clip) : _clip(std::move(clip)) {
  for (qint64 at = 0; at + packetSize <= _clip.size(); at += packetSize) {
    const auto* packet = reinterpret_cast<const quint8*>(_clip.constData() + at);
    if (idOf(packet) == 0) _starts.append(_starts.isEmpty() ? 0 : at);
    // The step may overflow its byte without harm: a counter has 16 values, and 256 is a multiple
    // of that.
    if (hasPayload(packet)) ++_counterSteps.at(idOf(packet));
  }
  _starts.append(_clip.size());
}

QByteArray LiveLoop::second(qint64 index) const {
  // In a clip of 10 seconds, index 23 is second 3 of round 2, and its times move by 1,800,000
  // ticks. The loop mustn't be empty, since this divides by its seconds.
  const qint64 round = index / seconds();
  const qint64 start = _starts[index % seconds()];
  auto bytes = _clip.sliced(start, _starts[index % seconds() + 1] - start);
  for (qint64 at = 0; at < bytes.size(); at += packetSize) {
    auto* packet = reinterpret_cast<quint8*>(bytes.data() + at);
    const qint64 counter = packet[3] + round * _counterSteps.at(idOf(packet));
    packet[3] = quint8((packet[3] & 0xf0) | (counter & 0x0f));
    shiftPacket(packet, round * seconds() * ticksPerSecond);
  }
  return bytes;
}

qint64 LiveLoop::offsetOf(qint64 second) const {
  return second / seconds() * _clip.size() + _starts[second % seconds()];
}

qint64 LiveLoop::secondAt(qint64 offset) const {
  // A start beyond the offset is always found, as the clip's size ends the list. The second before
  // it holds the byte.
  const auto later = std::ranges::upper_bound(_starts, offset % _clip.size());
  return offset / _clip.size() * seconds() + (later - _starts.begin() - 1);
}

QByteArray Studio::send(const LiveLoop& loop, qint64 second, Programme programme) {
  constexpr int slideSeconds = 3;
  auto bytes = loop.second(second);
  bool showsSlide = second % slideSeconds == 0;
  qsizetype sent = 0;
  for (qsizetype at = 0; at < bytes.size(); at += packetSize) {
    auto* packet = reinterpret_cast<quint8*>(bytes.data() + at);
    Packets& own = _packets.at(idOf(packet));
    if (const quint8* unit = elementaryUnit(packet)) {
      const bool isPicture = (unit[3] & 0xf0) == 0xe0;
      // The choice lasts until the next unit with this packet id, so the packets that continue a
      // unit share its fate. A slide lets through only the first picture of every third second.
      own.pass = isPicture ? programme != Programme::Slide || std::exchange(showsSlide, false)
                           : programme != Programme::Soundless;
    }
    if (!own.pass) continue;
    if (hasPayload(packet)) packet[3] = quint8((packet[3] & 0xf0) | (own.count++ & 0x0f));
    std::copy_n(packet, packetSize, bytes.data() + sent);
    sent += packetSize;
  }
  return bytes.first(sent);
}
