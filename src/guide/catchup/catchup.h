#pragma once

#include "guide/catchup/replay.h"
#include "ui/lists/rows_model.h"

/// Shows what can be replayed of a channel of the current source, and ends when the page closes.
QCoro::Task<> openCatchup(MediaItem channel);

/// One programme of the catch-up list.
struct CatchupRow {
  Q_GADGET
  Q_PROPERTY(QString day MEMBER day)
  Q_PROPERTY(QString times MEMBER times)
  Q_PROPERTY(QString title READ title)
  Q_PROPERTY(QString description READ description)

public:
  QString key;
  QString day; ///< the heading above a day's first row; empty for the others
  QString times;
  EpgProgram program;

  QString title() const { return program.title; }
  QString description() const { return program.description; }
  bool operator==(const CatchupRow&) const = default;
};

/// The controller of the catch-up page: a channel's past programmes, newest first.
class Catchup : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// A `MediaItem`. Setting it starts the search.
  Q_PROPERTY(QVariant channel READ channel WRITE setChannel NOTIFY changed)
  Q_PROPERTY(QString channelName READ channelName NOTIFY changed)
  /// "last 3 days"; empty when the provider doesn't say.
  Q_PROPERTY(QString period READ period NOTIFY changed)
  /// More programmes may come.
  Q_PROPERTY(bool searching READ isSearching NOTIFY changed)
  Q_PROPERTY(RowsModelBase* rows READ rows CONSTANT)

public:
  explicit Catchup(QObject* parent = nullptr);

  /// The rows for what a provider has delivered; `archiveDays` is 0 when unknown.
  static std::vector<CatchupRow> rowsOf(QList<EpgProgram> programs, int archiveDays);

  QVariant channel() const { return QVariant::fromValue(_channel); }
  void setChannel(const QVariant& channel);
  QString channelName() const;
  QString period() const;
  bool isSearching() const { return _searching; }
  RowsModelBase* rows() { return &_rows; }

  Q_INVOKABLE void play(int row);

signals:
  void changed();

private:
  QCoro::Task<> search();

  MediaItem _channel;
  bool _searching = true;
  RowsModel<CatchupRow, &CatchupRow::key> _rows{this};
  Replay _replay;
  Turn _search;
};
