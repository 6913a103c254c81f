#pragma once

#include "base/clock.h"
#include "base/json.h"

/// One member of the household.
struct Profile {
  QString id;
  QString name;
  bool kids = false;
  QString icon;   ///< a short text for the avatar; empty for the name's first letter
  QString color;  ///< hexadecimal digits, with or without "#"
  QString avatar; ///< a built-in avatar or the address of a picture
  QString pin;    ///< `hashPin` of the PIN; empty when there is none
  QString theme;  ///< its own palette; empty for that of the settings
  qint64 updatedAt = Clock::nowMs();

  Json toJson() const;
  static std::optional<Profile> fromJson(const Json& value);

  /// The avatar's ground as 0xAARRGGBB: `color`, or one that the name picks.
  quint32 colorValue() const;

  /// Empty for an empty PIN.
  static QString hashPin(const QString& pin);
  /// Never true for a profile without a PIN.
  bool verifyPin(const QString& typed) const;

  bool operator==(const Profile&) const = default;
};
