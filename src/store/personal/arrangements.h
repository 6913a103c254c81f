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
  void hideChannel(const MediaItem& channel);
  void showChannel(const QString& id);
  /// An empty name, or the channel's own, takes the user's name away.
  void renameChannel(const MediaItem& channel, const QString& name);
  /// The name to show: the user's for a channel that has one. Cheap enough for every row.
  QString channelName(const MediaItem& item) const;

private:
  /// By the ids under which they are kept. Devices share these, so only what the user changes is
  /// written anew.
  ChannelPrefs keptChannelPrefs(const Source& source) const;
  void keep(const ChannelPrefs& prefs);
  QStringList keptIdsIn(const ChannelPrefs::Names& names, const QString& id) const;

  Household& _household;
  mutable QHash<QString, Memo<CategoryPrefs>> _categories;
  mutable QHash<QString, Memo<ChannelPrefs>> _channels;
};
