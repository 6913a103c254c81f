#pragma once

#include "store/category_prefs.h"
#include "store/channel_prefs.h"
#include "store/household.h"

/// How the user has hidden, renamed and ordered a source's categories and channels. They are filed
/// by provider account, so that every device finds them. Without a source the current one is meant.
class Arrangements {
public:
  explicit Arrangements(Household& home) : _household(home) {}

  CategoryPrefs categoryPrefs(MediaKind kind, const Source* source = nullptr) const;
  void setCategoryPrefs(MediaKind kind, const CategoryPrefs& prefs);

  ChannelPrefs channelPrefs(const Source* source = nullptr) const;
  void setChannelPrefs(const ChannelPrefs& prefs);
  /// The name to show: the user's for a channel that has one. Cheap enough for every row.
  QString channelName(const MediaItem& item) const;

private:
  Household& _household;
  mutable QHash<QString, Memo<CategoryPrefs>> _categories;
  mutable QHash<QString, Memo<ChannelPrefs>> _channels;
};
