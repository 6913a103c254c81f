#pragma once

#include "base/result.h"
#include "media/channel_country.h"
#include "store/audience.h"
#include "store/channel_prefs.h"
#include "store/source.h"

#include <QCoroTask>
#include <functional>

/// What is left out of a lineup.
struct LineupRules {
  Audience audience = Audience::unrestricted();
  ChannelPrefs prefs;
  QSet<QString> hiddenCategoryIds;

  bool hides(const MediaItem& channel) const {
    return prefs.isHidden(channel) || hiddenCategoryIds.contains(channel.categoryId);
  }
  /// Whether nothing has come back since these were `others`.
  bool hideAllOf(const LineupRules& others) const;
};

/// The channels that one category shows, each once, with the countries that their names tell.
struct Lineup {
  QList<MediaItem> channels;
  QHash<QString, QString> countryById;    ///< only of those that have one
  QList<ChannelCountry::Count> countries; ///< the most frequent first
  LineupRules rules;                      ///< those that it was made by

  void removeIf(const std::function<bool(const MediaItem&)>& leaves);
};

/// Applies the rules. A long list takes a while: not for the interface thread.
Lineup lineupOf(QList<MediaItem> channels, const LineupRules& rules);

/// What a panel's category held last time; empty for every other key and source.
QCoro::Task<QList<MediaItem>> cachedChannels(Source source, QString categoryKey);
/// From the provider, or from the store for favourites, recent channels and groups.
QCoro::Task<Result<QList<MediaItem>>> freshChannels(Source source, Audience audience,
                                                    QString categoryKey);
