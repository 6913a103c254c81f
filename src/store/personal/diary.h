#pragma once

#include "store/household.h"

/// What was watched of one film or episode on one day.
struct DiaryEntry {
  MediaKind kind = MediaKind::vod;
  QString title; ///< cleaned, with a film's year if it is known: "Salt (1985)"; an episode's series
  QString episode; ///< "S1E3"; empty for a film
  QDate day;
  qint64 time = 0; ///< when it was watched last, in milliseconds since 1970
  qint64 seconds = 0;
  bool isFinished = false; ///< on that day
  /// Which device has shown it, and of which login: "1a2b3c4d panel.test 5e6f7a8b". Without a
  /// device for what the history told at first. Earlier versions noted only the host.
  QString origin;

  bool isSameLine(const DiaryEntry& other) const {
    return day == other.day && title == other.title && episode == other.episode &&
           kind == other.kind && origin == other.origin;
  }
};

/// What the current profile has watched, day by day and over all sources. The history keeps only
/// the latest titles, and of each only where it was left.
///
/// Every device writes lines of its own, so that what two have shown on one day adds up. The months
/// are stored apart: a save costs the same after years.
class Diary {
public:
  explicit Diary(Household& home) : _household(home) {}

  /// The latest first, with what only the histories remember.
  QList<DiaryEntry> entries() const;

  /// `seconds` more of it were watched. To be told before the history is.
  void note(const WatchEntry& watched, qint64 seconds, bool isFinished);
  /// As if it hadn't been watched since that day, on any device.
  void forget(const WatchEntry& watched, QDate since = {});
  /// What was watched of that source. Earlier versions noted only the host: of their lines go those
  /// of the titles that were `watched`, where another login lies there too.
  void clear(const Source& source, const QList<WatchEntry>& watched);

  /// What its lines are called: see `DiaryEntry::title`.
  static QString titleOf(const WatchEntry& watched);
  /// Of those preferences, the months of that profile: "2025-03".
  static QStringList monthsIn(const QStringList& keys, const QString& profileId);
  static QString loginTagIn(const QString& origin) { return origin.section(u' ', 1); }

private:
  using Entries = QList<DiaryEntry>;

  QString profileId() const { return _household.profiles.currentId(); }
  QStringList months() const;
  /// With what was forgotten.
  Entries read(const QString& month) const;
  Entries ofHistories() const;
  void write(const Entries& entries);

  Household& _household;
};
