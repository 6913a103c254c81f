/*
 * Marks outgoing messages with sender, time and, when signed in, a signature keyed by the account,
 * and judges incoming ones by it. `stamp` and `verify` both go through `signatureOf`, so a message
 * counts as the account's own only if room, token and content are the same at both ends.
 */
#include "rooms/room_seal.h"

#include "base/clock.h"

#include <QMessageAuthenticationCode>
#include <QRandomGenerator>
#include <deque>
#include <map>

namespace {

constexpr Millis longestFresh = 5min;
constexpr size_t mostSeenSignatures = 500;

QByteArray canonicalText(const QString& roomId, const Json& message) {
  std::map<QString, const Json*> members;
  // The signature can't cover itself, so it is left out on both sides.
  for (auto member = message.begin(); member != message.end(); ++member)
    if (member.key() != "sig") members[QString::fromStdString(member.key())] = &*member;
  Json sorted = Json::object();
  for (const auto& [key, value] : members) sorted[key.toStdString()] = *value;
  return roomId.toUtf8() + '|' + json::bytes(sorted);
}

QString signatureOf(const QString& roomId, const Json& message, const QString& accountToken) {
  constexpr auto sha256 = QCryptographicHash::Sha256;
  const QByteArray key =
      QCryptographicHash::hash("tavlo-room-key|" + accountToken.toUtf8(), sha256);
  return QString::fromLatin1(
      QMessageAuthenticationCode::hash(canonicalText(roomId, message), key, sha256).toHex());
}

} // namespace

const QString& RoomSeal::selfId() {
  static const QString id =
      u"%1"_qs.arg(QRandomGenerator::system()->generate64(), 16, 16, QChar('0'));
  return id;
}

Json RoomSeal::stamp(const QString& roomId, Json message, const QString& accountToken) {
  // The same key pressed twice within a millisecond must not look like a replay.
  static qint64 last = 0;
  const qint64 now = Clock::nowMs();
  // With `last` at 5000, a clock at 5000 or 4500 gives 5001. One set back to 3000 is followed, as
  // the gap is no longer under a second.
  last = now <= last && last - now < 1000 ? last + 1 : now;

  message["sid"] = selfId();
  message["ts"] = last;
  // Signed last, so that sender and time are covered too.
  if (!accountToken.isEmpty()) message["sig"] = signatureOf(roomId, message, accountToken);
  return message;
}

RoomSeal::Verdict RoomSeal::verify(const QString& roomId, const Json& message,
                                   const QString& accountToken) {
  static std::deque<QString> seen;
  const Json& sentAt = json::at(message, "ts");
  const QString signature = json::text(json::at(message, "sig"));
  if (accountToken.isEmpty() || !sentAt.is_number() ||
      signature != signatureOf(roomId, message, accountToken))
    return Verdict::NotMine;

  // Counts in both directions, since the other device's clock may run ahead.
  const double age = std::abs(double(Clock::nowMs()) - sentAt.get<double>());
  if (age > double(longestFresh.count()) || std::ranges::find(seen, signature) != seen.end())
    return Verdict::Replay;
  seen.push_back(signature);
  if (seen.size() > mostSeenSignatures) seen.pop_front();
  return Verdict::Valid;
}
