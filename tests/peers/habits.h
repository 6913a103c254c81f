#pragma once

#include "peers/fault.h"

#include <QStringList>

class Peers;

/// What a router without a line answers in everybody's name, with status 200.
inline Fault routersPage() {
  return {.body = "<!DOCTYPE html><html><body>No internet connection</body></html>",
          .type = "text/html"};
}

/// What an overloaded provider answers, with status 200.
inline Fault busyAnswer() { return {.body = R"({"error":"busy"})", .type = "application/json"}; }

/// For a provider that turns away every program that its users are not known to have.
inline Fault refusalOfStrangers() { return {.status = 403, .spares = "VLC/"}; }

/// The dialect of a panel. Each of these is sold.
struct PanelHabits {
  enum class WholeList { Given, Empty, Error };
  enum class Categories {
    One,
    Listed,    ///< "category_ids" in place of "category_id"; every fifth title is in two
    AlsoListed ///< the same beside it
  };

  /// Every "container_extension" is empty.
  bool lacksEndings = false;
  /// Channels are at "/USER/PASSWORD/ID" alone.
  bool hasBareChannels = false;
  /// What is answered to whoever asks for no category.
  WholeList wholeList = WholeList::Given;
  Categories categories = Categories::One;
  /// Episodes have no number, and only their own name.
  bool countsNoEpisodes = false;
  /// Programmes have their times as "start" and "end" alone, by the panel's own clock.
  bool tellsLocalTimes = false;
  /// The lists were made anew: each film, series, episode and channel has another id, and most of
  /// the old ones mean another title.
  bool hasNewIds = false;
  /// Every other row of each list is missing.
  bool halvesLists = false;
};

/// Names for the above and for some faults, for a command line.
QStringList habitNames();
/// False when there is no such habit. They add up.
[[nodiscard]] bool adoptHabit(Peers& peers, const QString& name);
