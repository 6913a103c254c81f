#pragma once

#include "base/json.h"

/// What the names of titles and categories tell about who may see them. Screens ask an `Audience`,
/// which holds one of these. A value: it can go to another thread.
class ParentalFilter {
public:
  static ParentalFilter forAdults() { return {}; }
  /// `overrides` are a parent's yes or no by category name.
  static ParentalFilter forKids(Json overrides);

  bool isKids() const { return _isKids; }
  /// A title or a search query.
  bool allowed(const QString& text) const { return !_isKids || suitsKids(text); }
  /// Adult categories are listed for nobody. A child sees those that look like children's, and
  /// those that a parent has opened.
  bool allowedCategory(const QString& name) const;
  /// A category that merely doesn't look like children's keeps none of its films from a child. One
  /// that is for adults, too hard or closed by a parent does.
  bool forbidsTitlesOf(const QString& category) const;

  static bool isAdultCategory(const QString& name);
  static bool suitsKids(const QString& title);

  bool operator==(const ParentalFilter&) const = default;

private:
  ParentalFilter() = default;

  bool _isKids = false;
  Json _overrides;
};
