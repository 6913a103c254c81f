#pragma once

#include "base/waiting.h"

#include <QEasingCurve>
#include <QQuickItem>

/// Plays what flourishes.h asks for. A window has one, above its pages; without one there is no
/// flourish, and an action runs at once.
class FlourishStage : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QRectF disc READ disc NOTIFY changed FINAL)
  Q_PROPERTY(QColor discColor MEMBER _color NOTIFY changed FINAL)
  Q_PROPERTY(qreal discOpacity MEMBER _opacity NOTIFY changed FINAL)

public:
  enum class Cover { Disc, Veil };

  explicit FlourishStage(QQuickItem* parent = nullptr);

  QCoro::Task<> play(Cover cover, QColor color, std::function<void()> action);
  QRectF disc() const;

signals:
  void changed();
  void confirmed(const QString& text);

private:
  /// It ends early when the next one starts, or the stage goes.
  Pending<> tween(qreal& value, qreal to, int milliseconds, QEasingCurve::Type curve);

  bool _isBusy = false;
  QRectF _origin;
  QColor _color;
  qreal _growth = 0;
  qreal _opacity = 0;
};
