#pragma once

#include "store/parental/parental_filter.h"

/// Which channels the current profile may see, by whichever road. A value: it can go to another
/// thread.
///
/// Adults find the channels of adult categories under "All channels". A child sees a channel only
/// if its category is known to be open: a list of categories that is late or missing opens nothing.
class ChannelAccess {
public:
  ChannelAccess(ParentalFilter filter, const QList<Category>& categories)
      : _filter(std::move(filter)) {
    if (!_filter.isKids()) return;
    for (const Category& category : _filter.categories(categories)) _openIds << category.id;
  }

  bool allows(const MediaItem& channel) const {
    if (!_filter.isKids()) return true;
    const bool isOpen = channel.categoryId.isEmpty() || _openIds.contains(channel.categoryId);
    return isOpen && _filter.allowed(channel);
  }

  bool operator==(const ChannelAccess& other) const {
    return _filter.isKids() == other._filter.isKids() && _openIds == other._openIds;
  }

private:
  ParentalFilter _filter;
  QSet<QString> _openIds;
};
