#pragma once

#include "store/household.h"

/// How long the child who is watching may go on. Minutes count by calendar day, episodes by a day
/// that begins at 06:00. For an adult nothing is counted and nothing blocks.
class ScreenTime {
public:
  enum class Block { None, Curfew, Episodes, Minutes };

  explicit ScreenTime(Household& home) : _household(home) {}

  /// Why the child may not watch now.
  Block block() const;
  /// From this hour until 06:00; 0 for none.
  int curfewHour() const;

  void recordMinute();
  int minutesToday() const;
  /// 0 for no limit.
  int dailyLimit() const { return dailyLimitFor(_household.profiles.currentId()); }
  int dailyLimitFor(const QString& profileId) const;
  bool dailyLimitReached() const;
  std::optional<int> limitOverride(const QString& profileId) const;
  /// None gives the profile the household's limit again.
  void setLimitOverride(const QString& profileId, std::optional<int> minutes);

  void recordEpisode();
  int episodesToday() const;
  /// 0 for no limit.
  int episodeLimit() const;
  bool episodesReached() const;

private:
  Household& _household;
};
