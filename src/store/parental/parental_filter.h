#pragma once

#include "base/json.h"

#include <QHash>

/// Whom the rules keep something from; each is stricter than the one before.
enum class AgeGroup { Adult, Minor, Child };

/// What the names of titles and categories tell about who may see them. Screens ask an `Audience`,
/// which holds one of these. A value: it can go to another thread.
class ParentalFilter {
public:
  static ParentalFilter forAdults() { return {}; }
  /// For a profile with an age limit: all but what is for adults.
  static ParentalFilter forMinors();
  /// `overrides` are a parent's yes or no by category name.
  static ParentalFilter forKids(const Json& overrides);

  bool isKids() const { return _viewer == AgeGroup::Child; }
  /// Whether anything is refused but for the lists of categories.
  bool isRestricted() const { return _viewer != AgeGroup::Adult; }
  /// A title or a search query.
  bool allowed(const QString& text) const;
  /// The same for the categories of a list: on each as a parent has decided about it, or about one
  /// of that name elsewhere (see `CategoriesMeant`). Of several such decisions the strictest holds.
  [[nodiscard]] ParentalFilter amid(const QStringList& listed) const;
  /// Adult categories are listed for nobody. A child sees those that look like children's, and
  /// those that a parent has opened.
  bool allowedCategory(const QString& name) const;
  /// A category that merely doesn't look like children's keeps none of its films from a child. One
  /// that is for adults, too hard or closed by a parent does.
  bool forbidsTitlesOf(const QString& category) const;

  static bool suitsKids(const QString& title);

  bool operator==(const ParentalFilter&) const = default;

private:
  ParentalFilter() = default;

  AgeGroup _viewer = AgeGroup::Adult;
  QHash<QString, bool> _decisions; ///< of a parent, by name
};
