#pragma once

#include "settings/setting.h"

/// An entry of the left column.
struct SettingsCategory {
  Q_GADGET
  Q_PROPERTY(QString key MEMBER key)
  Q_PROPERTY(QString icon MEMBER icon)
  Q_PROPERTY(QString text MEMBER text)

public:
  QString key;
  QString icon;
  QString text;
  SettingList (*lines)() = nullptr;
  bool needsAdultPin = false; ///< as soon as any adult has one, whoever is watching

  bool operator==(const SettingsCategory&) const = default;
};

/// Every setting that has an effect, in the current language. One that gets its effect is added
/// with one line.
std::vector<SettingsCategory> settingsTable();
