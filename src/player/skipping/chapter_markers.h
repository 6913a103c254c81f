#pragma once

#include "player/skipping/intro_chapter.h"

#include <QObject>
#include <QVariantList>
#include <QtQml/qqmlregistration.h>

class Playback;

/// The chapters, intro, recap and credits of the open stream; read once per open. What an episode's
/// own chapters leave out is asked of the segment databases. Films have no intro and no recap.
class ChapterMarkers : public QObject {
  Q_OBJECT
  QML_ANONYMOUS
  /// For the seek bar, in shares of the whole: where chapters begin, and the `start` and `end` of
  /// each marked span.
  Q_PROPERTY(QVariantList marks READ marks NOTIFY changed)
  Q_PROPERTY(QVariantList spans READ spans NOTIFY changed)

public:
  explicit ChapterMarkers(Playback& playback);

  const ChapterTimeline& timeline() const { return _timeline; }
  QVariantList marks() const;
  QVariantList spans() const;
  /// The chapter at that share of the whole; empty when it has no name.
  Q_INVOKABLE QString nameAt(double fraction) const;

signals:
  void changed();

private:
  void loadOnce();
  QCoro::Task<> load();
  QCoro::Task<> askDatabases();

  Playback& _playback;
  ChapterTimeline _timeline;
  bool _loaded = false;
  Turn _open;
};
