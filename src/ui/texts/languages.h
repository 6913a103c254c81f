#pragma once

#include "ui/texts/i18n.h"

#include <span>

/// A language of the interface. A new one needs its `AppLang`, an entry in `languages.cpp`, without
/// which nobody can choose it, and its table in `assets/translations` (see `tools/texts`).
struct Language {
  AppLang id;
  QStringView code;
  QStringView ownName;
  QStringView englishName; ///< for the assistant that writes texts
  // Names, separated by spaces: January and Monday first.
  QStringView monthsShort;
  QStringView monthsLong;
  QStringView daysShort;
  QStringView daysLong;

  /// In the order in which pickers list them.
  static std::span<const Language> all();
  static const Language& of(AppLang id);
  static const Language& current() { return of(I18n::lang()); }
};
