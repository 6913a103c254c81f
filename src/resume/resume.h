#pragma once

// What can be done with an entry of the history, on whichever screen it is shown. An entry of
// another source makes that source current first, which destroys every section: so all of this
// works on copies and belongs to no screen.

#include "backdrop/immersive_focus.h"
#include "base/waiting.h"
#include "store/records.h"

/// Plays on from where it was left; opens its page when no address can be had. Ends when the
/// player or the page has closed.
QCoro::Task<> resumeEntry(WatchEntry entry);

/// Opens the page of the film, or of the episode's series.
QCoro::Task<> openEntry(WatchEntry entry);

/// The menu of a continue card.
void showContinueActions(const WatchEntry& entry);

/// The entry for the backdrop and the home's panel.
ImmersiveSubject continueSubject(const WatchEntry& entry);

/// "24 min left"; empty below one.
QString minutesLeftText(int minutes);

/// Tells the screens, also those that were built meanwhile, that the user is back.
class Resumed : public QObject {
  Q_OBJECT

public:
  static Resumed& get();

signals:
  /// What `resumeEntry` opened has closed.
  void returned(const WatchEntry& entry);
};
