#pragma once

#include "multiscreen/multiscreen_cell.h"
#include "multiscreen/multiview_layout.h"
#include "playback/screen/playback_visibility.h"
#include "ui/pages/section_gate.h"

#include <QQmlParserStatus>
#include <array>

/// Up to four channels of the current source side by side, of which one has the sound. They play
/// only while the section can be seen; what was on is remembered, and offered again.
class Multiscreen : public QObject, public QQmlParserStatus {
  Q_OBJECT
  QML_ELEMENT
  Q_INTERFACES(QQmlParserStatus)
  /// The shell shows this section.
  Q_PROPERTY(bool active MEMBER _active WRITE setActive NOTIFY changed)
  /// How many cells are shown.
  Q_PROPERTY(int capacity READ capacity NOTIFY changed)
  /// The position that has the sound, or -1.
  Q_PROPERTY(int audio READ audio NOTIFY changed)
  /// The position that is drawn large; -1 in the grid.
  Q_PROPERTY(int large READ large NOTIFY changed)
  /// The channels that `restore` would bring back; empty while it isn't offered.
  Q_PROPERTY(QString resumeNames READ resumeNames NOTIFY changed)

public:
  explicit Multiscreen(QObject* parent = nullptr);
  void classBegin() override {}
  void componentComplete() override;

  Q_INVOKABLE MultiscreenCell* cell(int position) { return &_cells.at(position); }
  /// OK on a cell: fills an empty one, tries a failed one again, gives a playing one the sound.
  Q_INVOKABLE void choose(int position);
  Q_INVOKABLE void showMenu(int position);
  Q_INVOKABLE void toggleLayout();
  Q_INVOKABLE void resume() { detach(restore()); }

  void setActive(bool active);
  static int capacity();
  int audio() const { return _audio; }
  int large() const;
  QString resumeNames() const;

signals:
  void changed();

private:
  QCoro::Task<> pick(int position);
  QCoro::Task<> play(int position, MediaItem channel);
  QCoro::Task<> restore();
  QCoro::Task<> fullScreen(int position);
  QCoro::Task<std::optional<PlayRequest>> resolve(MediaItem channel, std::function<bool()> wanted);
  void setAudio(int position);
  void giveAudioToFirst();
  void followCells();
  void closeCell(int position);
  void closeAll();
  void fitCapacity();
  QCoro::Task<> recall();
  void remember();

  const Source _source;
  std::array<MultiscreenCell, 4> _cells;
  MultiviewLayout _saved;
  int _audio = -1;
  bool _main = false;
  bool _active = false;
  PlaybackVisibility _visibility;
  SectionGate _gate{*this};
  /// The step that waits for a choice or an address.
  Turn _step;
  Turn _recalling;
  Turn _life;
};
