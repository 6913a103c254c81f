#pragma once

#include "playback/engine/engine_player.h"
#include "playback/screen/display_awake.h"

#include <QPointer>
#include <QQuickFramebufferObject>

/// Draws an engine player's picture through OpenGL, centred on black, and keeps the display awake
/// while that picture plays. It never pauses or resumes anything.
///
/// It takes another engine, or none, at any time. It may be invisible but needs a size: a stream
/// starts only once its engine has been drawn. Stop the engine before letting go of the item.
class PlaybackVideo : public QQuickFramebufferObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(EnginePlayer* engine READ engine WRITE setEngine NOTIFY engineChanged)
  Q_PROPERTY(Fit fit READ fit WRITE setFit NOTIFY fitChanged)

public:
  enum Fit { Contain, Cover, Fill };
  Q_ENUM(Fit)

  explicit PlaybackVideo(QQuickItem* parent = nullptr);

  EnginePlayer* engine() const { return _engine; }
  void setEngine(EnginePlayer* engine);
  Fit fit() const { return _fit; }
  void setFit(Fit fit);

  Renderer* createRenderer() const override;

signals:
  void engineChanged();
  void fitChanged();

private:
  void applyFit();
  void followPicture();

  QPointer<EnginePlayer> _engine;
  Fit _fit = Contain;
  std::optional<DisplayAwake> _awake;
};
