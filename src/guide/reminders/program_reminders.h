#pragma once

#include "base/waiting.h"
#include "media/epg_program.h"
#include "media/media_item.h"

#include <QObject>

class Preferences;

/// The wish to be told when a programme starts.
struct ProgramReminder {
  QString src;  ///< the id of the channel's source
  MediaItem ch; ///< its cover has `CredentialMarks` in place of a login
  QString title;
  QDateTime start;

  /// The same for all starts within one minute.
  static QString idFor(const QString& src, const QString& channelId, const QDateTime& start);
  QString id() const { return idFor(src, ch.id, start); }
  /// From 10,000 to 1,009,999, and the same in every run.
  int notificationId() const;

  Json toJson() const;
  static std::optional<ProgramReminder> fromJson(const Json& value);
};

/// Whether whoever is watching may be told of it. Reminders belong to the household, so a child
/// meets those of the adults. A channel whose category can't be learned stays closed to it.
QCoro::Task<bool> mayBeOffered(ProgramReminder reminder);

/// The household's reminders, earliest first. Interface thread only.
class ProgramReminders : public QObject {
  Q_OBJECT

public:
  /// Not before the store is ready.
  static ProgramReminders& instance();
  /// Reads the stored reminders, and drops those whose time is over.
  explicit ProgramReminders(Preferences& preferences);

  /// Of a channel of today. Stores it at once, and answers whether a system notification will come
  /// too.
  QCoro::Task<bool> add(ProgramReminder reminder);
  void remove(const QString& id);
  bool has(const QString& src, const QString& channelId, const QDateTime& start) const;
  /// From a minute before their start to a quarter of an hour after it.
  QList<ProgramReminder> due(const QDateTime& now) const;

signals:
  void changed();

private:
  void load();
  void save();

  Preferences& _preferences;
  QList<ProgramReminder> _reminders; ///< with their channels as they are kept
};

/// Whether the programme of the current source's channel has a reminder.
bool hasProgramReminder(const MediaItem& channel, const EpgProgram& program);
/// What every bell does: sets or removes that reminder, and says so in a toast.
QCoro::Task<> toggleProgramReminder(MediaItem channel, EpgProgram program);
