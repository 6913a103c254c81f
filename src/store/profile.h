#pragma once

#include "base/clock.h"
#include "base/json.h"

#include <QMap>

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
  /// When each member was changed, by its stored name. Without a time of its own, at `updatedAt`.
  QMap<QString, qint64> changedAt{};

  Json toJson() const;
  static std::optional<Profile> fromJson(const Json& value);

  /// This one as an edit of `before`, made now.
  Profile asEditOf(const Profile& before) const;
  /// Of each member the later version: two devices may have changed different ones.
  Profile mergedWith(const Profile& other) const;
  /// With what `after` changes of `before`, and nothing else of it.
  Profile withEdit(const Profile& before, const Profile& after) const;

  /// The avatar's ground as 0xAARRGGBB: `color`, or one that the name picks.
  quint32 colorValue() const;

  /// Empty for an empty PIN.
  static QString hashPin(const QString& pin);
  /// Never true for a profile without a PIN.
  bool verifyPin(const QString& typed) const;

  bool operator==(const Profile&) const = default;
};
