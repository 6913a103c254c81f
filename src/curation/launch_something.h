#pragma once

#include "store/records.h"

/// Something to watch right now, and why: a title to take up again, or a suggestion.
struct LaunchPick {
  std::optional<WatchEntry> resume{};
  QString title;
  QString cover;
  QString reason;
  std::optional<VariantGroup> card{};
};

namespace LaunchSomething {

struct Candidate {
  VariantGroup card;
  QString reason;
};

struct Choice {
  QList<Candidate> candidates;
  QList<WatchEntry> recent{};  ///< what can be resumed, newest first
  QSet<QString> excludedIds{}; ///< watched to the end
  QStringList passedTitles{};  ///< the profile has said no to these
};

/// At most twelve: one to resume, two suggestions by chance, and so on.
QList<LaunchPick> build(const Choice& choice, const QDateTime& now = Clock::now());
/// "Started 2 days ago · 37 min left"
QString resumeReason(const WatchEntry& entry, const QDateTime& now);

} // namespace LaunchSomething
