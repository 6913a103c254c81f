#pragma once

#include <QQuickItem>

/// Says whether the place that it fills can really be seen: it is visible, no page covers its own,
/// and no list around it has scrolled it wholly away.
class Sight : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(bool seen READ isSeen NOTIFY seenChanged)

public:
  using QQuickItem::QQuickItem;

  bool isSeen() const { return _seen; }

signals:
  void seenChanged();

protected:
  void componentComplete() override;
  void geometryChange(const QRectF& now, const QRectF& before) override;

private:
  void watch();
  void check();

  bool _seen = false;
};
