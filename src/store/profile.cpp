#include "store/profile.h"

#include "store/storage/stored_json.h"

#include <QCryptographicHash>
#include <array>
#include <numeric>

Json Profile::toJson() const {
  return {{"id", id},     {"name", name},   {"kids", kids},
          {"icon", icon}, {"color", color}, {"avatar", avatar},
          {"pin", pin},   {"theme", theme}, {"updatedAt", updatedAt}};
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
      .updatedAt = stored::whole(json::at(value, "updatedAt")).value_or(0),
  };
}

quint32 Profile::colorValue() const {
  static constexpr std::array<quint32, 6> grounds{0xFFB8860B, 0xFF1F6F8B, 0xFF8B1F3A,
                                                  0xFF3A6F1F, 0xFF5A3A8B, 0xFF8B5A1F};
  if (color.isEmpty()) {
    const auto points = name.toUcs4();
    return grounds[std::accumulate(points.begin(), points.end(), size_t(0)) % grounds.size()];
  }
  bool ok = false;
  const quint32 value = (u"FF"_qs + QString(color).remove(u'#')).toUInt(&ok, 16);
  return ok ? value : grounds[0];
}

QString Profile::hashPin(const QString& pin) {
  if (pin.isEmpty()) return {};
  return QCryptographicHash::hash("tavlo_pin_" + pin.toUtf8(), QCryptographicHash::Sha256).toHex();
}

bool Profile::verifyPin(const QString& typed) const {
  return !pin.isEmpty() && hashPin(typed) == pin;
}
