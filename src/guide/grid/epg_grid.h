#pragma once

#include "guide/grid/epg_grid_rows.h"
#include "guide/grid/guide_lanes.h"
#include "guide/grid/recycled_rows.h"
#include "ui/focus/remote_keys.h"

#include <QPoint>
#include <QSize>
#include <QVariantAnimation>

/// The controller of the guide grid: the current source's channels against a time axis.
///
/// The host owns it, calls `open` and `setChannels`, and shows it with `EpgGridView { grid: … }`.
/// The view is a single tile; the cursor in it moves here, by time and not by place in a list. The
/// models hold only what is in view, so the number of channels costs nothing, and without a view
/// nothing is loaded.
class EpgGrid : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(RowsModelBase* timeSlots READ timeSlots CONSTANT)
  Q_PROPERTY(RowsModelBase* channelRows READ channelRows CONSTANT)
  Q_PROPERTY(RowsModelBase* blocks READ blocks CONSTANT)
  Q_PROPERTY(int rowHeight READ rowHeight NOTIFY changed)
  Q_PROPERTY(int count READ count NOTIFY changed)
  Q_PROPERTY(int axisWidth READ axisWidth NOTIFY changed)
  /// Of the line that marks the present; -1 when that lies outside the axis.
  Q_PROPERTY(int nowX READ nowX NOTIFY changed)
  /// The name of the channel or programme under the cursor.
  Q_PROPERTY(QString cursorLabel READ cursorLabel NOTIFY changed)
  /// How much of the programmes is seen. The view sets it, and empties it while it is hidden.
  Q_PROPERTY(QSize viewSize READ viewSize WRITE setViewSize NOTIFY changed)
  Q_PROPERTY(QPoint scroll READ scroll WRITE setScroll NOTIFY scrolled)

public:
  enum Jump { Now, Tonight, TomorrowNight };
  Q_ENUM(Jump)

  explicit EpgGrid(QObject* parent = nullptr,
                   GuideLanes::Schedule schedule = GuideLanes::ofCurrentSource);

  /// Begins anew without channels, at the present or where the grid of this `key` was left. Call it
  /// whenever the guide is entered or shows another category.
  void open(const QString& key);
  /// The cursor stays on its channel if that is still among them. If it is the only one that is
  /// not, the next takes its place.
  void setChannels(QList<MediaItem> channels);
  /// The channel of the cursor's row.
  std::optional<MediaItem> currentChannel() const;

  /// Moves the cursor as the arrow key says; false when it leads out of the grid.
  Q_INVOKABLE bool move(int key);
  /// Puts the cursor on the programme at `x` of a row; on its channel for -1.
  Q_INVOKABLE void pointAt(int row, int x);
  /// What OK does.
  Q_INVOKABLE void activate();
  /// The quick menu of the cursor's channel is wanted.
  Q_INVOKABLE void requestMenu();
  Q_INVOKABLE void jump(Jump target);

  RowsModelBase* timeSlots() { return &_slots; }
  RowsModelBase* channelRows() { return &_rows; }
  RowsModelBase* blocks() { return &_blocks; }
  static int rowHeight();
  int count() const { return int(_channels.size()); }
  int axisWidth() const { return _window.width(); }
  int nowX() const;
  QString cursorLabel() const;
  const GuideWindow& window() const { return _window; }
  QSize viewSize() const { return _viewSize; }
  void setViewSize(QSize size);
  QPoint scroll() const;
  void setScroll(QPoint scroll);

signals:
  void playRequested(const MediaItem& channel);
  void menuRequested(const MediaItem& channel);
  void timeshiftRequested(const MediaItem& channel, const EpgProgram& program);

  void changed();
  void scrolled();

private:
  struct Position {
    GuideWindow window;
    QPoint scroll;
    int row = 0;
    QDateTime touchedAt;
  };

  const GuideLanes::Lane* laneOf(int row) const;
  const PlacedProgram* selected() const;
  bool moveAcrossRows(int step);
  bool moveInTime(int step);
  QCoro::Task<> replay(MediaItem channel, EpgProgram program);
  void select(const PlacedProgram& block);
  bool isPresent(const PlacedProgram& block) const;
  bool isOver() const;
  void comeBack();
  void revealRow();
  void reveal(const PlacedProgram& block);
  void setWindow(const GuideWindow& window);
  void glideTo(int x);

  void show();
  void showSlots();
  void showRows(int from, int to);
  void showBlocks(int from, int to);

  QList<MediaItem> _channels;
  GuideWindow _window;
  GuideLanes _lanes;
  QSize _viewSize;
  QDateTime _touchedAt; ///< when somebody last chose what is in view, or came back to it
  QPoint _scroll;       ///< as wished: the channels may come after the position
  int _row = 0;
  std::optional<int> _x;    ///< the cursor's moment; none: it is on the channels
  bool _followsNow = false; ///< the cursor's moment is the present

  QString _key;
  QHash<QString, Position> _positions;
  QVariantAnimation _glide;
  Timer _clock;
  Turn _opened;

  RowsModel<GridSlot, &GridSlot::position> _slots{this};
  RecycledRows<GridChannel> _rows{this};
  RecycledRows<GridBlock> _blocks{this};
};
