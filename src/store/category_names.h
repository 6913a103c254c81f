#pragma once

#include "store/household.h"

class Arrangements;
class ParentalRules;

/// Lets what was decided about a category follow a provider that writes its name anew: "Drama"
/// yesterday, "DRAMA ✨" today.
///
/// The new name must have the letters of one that has gone, and must not have stood beside it: two
/// names of one answer are two categories. Therefore the last answers are remembered.
class CategoryNames {
public:
  CategoryNames(Household& home, Arrangements& arrangements, ParentalRules& rules)
      : _household(home), _arrangements(arrangements), _rules(rules) {}

  /// To be told of a provider's every whole answer, before anything is made of it.
  void follow(const Source& source, MediaKind kind, const QList<Category>& listed);

  /// The last answer; empty before the first one.
  QList<Category> lastListed(const Source& source, MediaKind kind) const;
  /// Whether any provider wrote it so when it was asked last.
  static bool isListed(const Household& home, const QString& name);

private:
  Household& _household;
  Arrangements& _arrangements;
  ParentalRules& _rules;
};
