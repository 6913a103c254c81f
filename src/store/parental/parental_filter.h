#pragma once

#include "base/json.h"
#include "media/media_item.h"

#include <QSet>

/// What one profile may see. Every road to a title or channel asks this, and nothing else.
/// A value, made by `ParentalRules::filter`: it can go to another thread.
class ParentalFilter {
public:
  /// For an adult.
  ParentalFilter() = default;
  /// For a child; `overrides` are a parent's yes or no by category name.
  static ParentalFilter forKids(Json overrides);

  /// The same filter, knowing which of these categories (with the provider's names) are closed.
  /// Only then can it refuse a favourite, a recent channel or a search result for its category.
  [[nodiscard]] ParentalFilter knowing(const QList<Category>& categories) const;

  bool isKids() const { return _isKids; }
  /// A title or a search query.
  bool allowed(const QString& text) const;
  /// Adult categories are closed to everybody. A child sees those that look like children's, and
  /// those that a parent has opened.
  bool allowedCategory(const QString& name) const;
  bool allowed(const MediaItem& item) const;

  QList<Category> categories(QList<Category> all) const;
  QList<MediaItem> items(QList<MediaItem> all) const;
  const QSet<QString>& closedCategoryIds() const { return _closedIds; }

  static bool isAdultCategory(const QString& name);

private:
  bool _isKids = false;
  Json _overrides;
  QSet<QString> _closedIds;
};
