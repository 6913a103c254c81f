#pragma once

#include "catalog/catalog.h"
#include "ui/lists/rows_model.h"

/// How far the channels, the films or the series are.
struct PrepRow {
  Q_GADGET
  Q_PROPERTY(QString icon MEMBER icon)
  Q_PROPERTY(QString label MEMBER label)
  Q_PROPERTY(int count MEMBER count)
  Q_PROPERTY(bool working MEMBER working)
  Q_PROPERTY(bool inBackground MEMBER inBackground)

public:
  QString icon;
  QString label;
  int count = -1; ///< -1 until it is done
  bool working = false;
  bool inBackground = false;

  bool operator==(const PrepRow&) const = default;
};

/// The first opening of a source on this device: logs in, counts the channels, and sets the
/// import going. It waits for a playlist's, not for a panel's; a portal's titles are only counted.
class SourcePrep : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QString title READ title NOTIFY changed)
  /// What is going on, or what is wrong.
  Q_PROPERTY(QString explanation READ explanation NOTIFY changed)
  /// The login didn't work.
  Q_PROPERTY(bool failed READ hasFailed NOTIFY changed)
  /// It takes long enough to offer a way past it.
  Q_PROPERTY(bool slow READ isSlow NOTIFY changed)
  Q_PROPERTY(RowsModelBase* rows READ rows CONSTANT)

public:
  using QObject::QObject;

  /// False once this device has prepared the source, or holds a catalog of it.
  static QCoro::Task<bool> isNeeded(QString sourceId);
  static void forget(const QString& sourceId);

  QString title() const;
  QString explanation() const;
  bool hasFailed() const {
    return _progress.connection.value_or(Connection::Works) != Connection::Works;
  }
  bool isSlow() const { return _isSlow && _progress.step != Finished; }
  RowsModelBase* rows() { return &_rows; }

  Q_INVOKABLE void start(const QString& sourceId);
  Q_INVOKABLE void retry();
  /// Lets the user in before the end, and leaves the titles to the background.
  Q_INVOKABLE void skip();
  /// Gives up. A source that gets no catalog is prepared again at the next start.
  Q_INVOKABLE void stop() { _run.end(); }

signals:
  void changed();
  void done();

private:
  /// The steps after the login are those of the rows, in their order.
  enum Step { Login, Channels, Films, Series, Finished };
  struct Progress {
    Step step = Login;
    std::optional<Connection> connection;  ///< none until the login is over
    std::array<int, 3> counts{-1, -1, -1}; ///< by `MediaKind`
    bool inBackground = false;
  };
  /// One attempt. It outlives the screen, to be reported whatever became of it.
  struct Run;

  QCoro::Task<> run();
  void show(const Progress& progress);

  Source _source;
  Progress _progress;
  bool _isSlow = false;
  Timer _slowTimer;
  RowsModel<PrepRow, &PrepRow::icon> _rows{this};
  Turn _run;
};
