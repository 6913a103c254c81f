#pragma once

#include "base/clock.h"
#include "media/epg_program.h"
#include "media/media_item.h"
#include "ui/lists/rows_model.h"

/// A programme with its channel, as a list of programmes from many channels shows it.
struct ProgramRow {
  Q_GADGET
  Q_PROPERTY(QString title READ title)
  Q_PROPERTY(MediaItem channel MEMBER channel)
  Q_PROPERTY(QString channelName MEMBER channelName)
  Q_PROPERTY(QDateTime start READ start)
  Q_PROPERTY(QDateTime end READ end)
  Q_PROPERTY(bool isNow MEMBER isNow)
  Q_PROPERTY(bool isComing MEMBER isComing)
  Q_PROPERTY(double progress MEMBER progress)
  Q_PROPERTY(bool hasReminder MEMBER hasReminder)

public:
  QString key;
  MediaItem channel;
  EpgProgram program;
  QString channelName;
  bool isNow = false;
  bool isComing = false;
  double progress = 0;
  bool hasReminder = false;

  /// As it stands now, on a channel of the current source.
  static ProgramRow of(const MediaItem& channel, const EpgProgram& program);

  QString title() const { return program.title.isEmpty() ? u"—"_qs : program.title; }
  [[nodiscard]] QDateTime start() const { return program.start; }
  QDateTime end() const { return program.end; }
  bool operator==(const ProgramRow&) const = default;
};

/// Keeps its rows up with the clock and the reminders by itself.
class ProgramRows : public RowsModel<ProgramRow, &ProgramRow::key> {
public:
  explicit ProgramRows(QObject* parent);

private:
  void refresh();

  Timer _tick;
};
