#pragma once

#include <QPointer>
#include <QQuickItem>
#include <QVariantAnimation>

class QWheelEvent;

/// Has the mouse's wheel move a list by equal steps. Qt makes a flick of each notch, and the speeds
/// of quick ones add up: three of them went as far as ten. Fingers keep their flick, on a touchpad
/// as well.
class WheelSteps : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// A `Flickable`, list or grid; null leaves the wheel to it, as its snapping needs.
  Q_PROPERTY(QQuickItem* view MEMBER _view WRITE setView NOTIFY viewChanged)
  /// The wheel moves the view, whose own `moving` doesn't tell.
  Q_PROPERTY(bool running READ isRunning NOTIFY runningChanged)

public:
  explicit WheelSteps(QObject* parent = nullptr);

  void setView(QQuickItem* view);
  bool isRunning() const { return _isRunning; }

signals:
  void viewChanged();
  void runningChanged();

protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

private:
  bool turn(Qt::Orientation axis, int angle);
  void follow(qreal offset);
  void setRunning(bool running);

  QPointer<QQuickItem> _view;
  Qt::Orientation _axis = Qt::Vertical;
  qreal _target = 0;
  std::optional<qreal> _shown; ///< where the last step has left the view, or has it now
  bool _isRunning = false;
  QVariantAnimation _glide;
};
