#pragma once

#include <QString>

#include <functional>
#include <optional>

/// Reads a content rating such as "PG-13", "TV-MA" or "FSK 16".
class AgeRating {
public:
  /// Picks one of a French and an English text.
  using TextChooser = std::function<QString(const char* french, const char* english)>;

  /// None for a title that is not rated.
  static std::optional<int> minAge(const QString& certification);
  /// "13+", "All ages", or the certification itself when it tells no age.
  static QString label(const QString& certification, const TextChooser& l);
  /// A `maxAge` of 0 or less is no limit. A title that is not rated is never blocked.
  static bool blocked(const QString& certification, int maxAge);
};
