/*
 * Stores a profile as JSON and settles which version of each member holds when copies differ.
 * `asEditOf` stamps the changed members with a time, and `mergedWith` later compares those times
 * member by member. Both walk the same list of names and compare members in their JSON form. The
 * rest derives the avatar's ground and checks the PIN against its stored hash.
 */
#include "store/profile.h"

#include "store/storage/stored_json.h"
#include "store/sync/version.h"

#include <QCryptographicHash>
#include <array>
#include <numeric>

namespace {

// These must be the keys that `toJson` writes, since edits and merges look members up by them. The
// id is not among them, so neither can change it.
const QStringList editedMembers{"name", "kids", "icon", "color", "avatar", "pin", "theme"};

qint64 timeOf(const Profile& profile, const QString& member) {
  return profile.changedAt.value(member, profile.updatedAt);
}

QMap<QString, qint64> timesIn(const Json& object) {
  QMap<QString, qint64> times;
  for (const QString& member : editedMembers)
    if (const auto time = Stored::whole(json::at(object, member))) times.insert(member, *time);
  return times;
}

} // namespace

Json Profile::toJson() const {
  Json value{{"id", id},     {"name", name},   {"kids", kids},
             {"icon", icon}, {"color", color}, {"avatar", avatar},
             {"pin", pin},   {"theme", theme}, {"updatedAt", updatedAt}};
  for (const auto& [member, time] : changedAt.asKeyValueRange())
    value["changedAt"][member.toStdString()] = time;
  return value;
}

std::optional<Profile> Profile::fromJson(const Json& value) {
  if (json::at(value, "id").is_null()) return std::nullopt;
  const auto text = [&](const char* key) { return json::text(json::at(value, key)); };
  return Profile{
      .id = text("id"),
      .name = json::text(json::at(value, "name"), u"Profil"_qs),
      .kids = json::boolean(json::at(value, "kids")),
      .icon = text("icon"),
      .color = text("color"),
      .avatar = text("avatar"),
      .pin = text("pin"),
      .theme = text("theme"),
      .updatedAt = Stored::whole(json::at(value, "updatedAt")).value_or(0),
      .changedAt = timesIn(json::at(value, "changedAt")),
  };
}

Profile Profile::asEditOf(const Profile& before) const {
  Profile edited = *this;
  // An edit is later than what it edits even if the clock was set back: with 1000 before and a
  // clock at 900 it gets 1001.
  edited.updatedAt = std::max(Clock::nowMs(), before.updatedAt + 1);
  const Json was = before.toJson(), is = toJson();
  // An unchanged member keeps its earlier time. Otherwise renaming a profile here would also
  // override a colour that another device changed shortly before.
  for (const QString& member : editedMembers)
    edited.changedAt[member] =
        json::at(was, member) == json::at(is, member) ? timeOf(before, member) : edited.updatedAt;
  return edited;
}

Profile Profile::mergedWith(const Profile& other) const {
  if (*this == other) return *this;
  // With no times by member on either side, the newer profile wins whole. At equal times the
  // members are still compared singly.
  if (changedAt.isEmpty() && other.changedAt.isEmpty() && updatedAt != other.updatedAt)
    return updatedAt < other.updatedAt ? other : *this;
  Json merged = toJson();
  const Json ours = merged, theirs = other.toJson();
  qint64 latest = std::max(updatedAt, other.updatedAt);
  for (const QString& member : editedMembers) {
    const Version version = laterOf(Version{json::at(ours, member), timeOf(*this, member)},
                                    Version{json::at(theirs, member), timeOf(other, member)});
    merged[member.toStdString()] = version.content;
    merged["changedAt"][member.toStdString()] = version.time;
    latest = std::max(latest, version.time);
  }
  merged["updatedAt"] = latest;
  return fromJson(merged).value_or(*this);
}

Profile Profile::withEdit(const Profile& before, const Profile& after) const {
  Json edited = toJson();
  const Json was = before.toJson(), is = after.toJson();
  // Times stay as they are here; `asEditOf` is what stamps them.
  for (const QString& member : editedMembers)
    if (json::at(was, member) != json::at(is, member))
      edited[member.toStdString()] = json::at(is, member);
  return fromJson(edited).value_or(*this);
}

quint32 Profile::colorValue() const {
  static constexpr std::array<quint32, 6> grounds{0xFFB8860B, 0xFF1F6F8B, 0xFF8B1F3A,
                                                  0xFF3A6F1F, 0xFF5A3A8B, 0xFF8B5A1F};
  if (color.isEmpty()) {
    const auto points = name.toUcs4();
    // The same name gets the same ground: "Al" sums to 65 + 108 = 173, and 173 % 6 = 5 picks the
    // last. An empty name sums to 0 and gets the first.
    return grounds[std::accumulate(points.begin(), points.end(), size_t(0)) % grounds.size()];
  }
  bool ok = false;
  // "#1F6F8B" is read as FF1F6F8B, so opaque. More than six digits overflow 32 bits and fall back
  // to the first ground, as other unreadable text does.
  const quint32 value = (u"FF"_qs + QString(color).remove(u'#')).toUInt(&ok, 16);
  return ok ? value : grounds[0];
}

QString Profile::hashPin(const QString& pin) {
  if (pin.isEmpty()) return {};
  return QCryptographicHash::hash("tavlo_pin_" + pin.toUtf8(), QCryptographicHash::Sha256).toHex();
}

bool Profile::verifyPin(const QString& typed) const {
  // Without the first check an empty input would match a profile without a PIN, since both sides
  // would be empty.
  return !pin.isEmpty() && hashPin(typed) == pin;
}
