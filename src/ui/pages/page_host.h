#pragma once

#include <QQuickItem>

/// The item in which `Pages` shows its pages; a window has one. It takes the keys that nothing on
/// a page has used: arrows move the focus, BACK closes the top page.
class PageHost : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT

public:
  explicit PageHost(QQuickItem* parent = nullptr);
  ~PageHost() override;

protected:
  void itemChange(ItemChange change, const ItemChangeData& data) override;
  void geometryChange(const QRectF& now, const QRectF& before) override;
  void keyPressEvent(QKeyEvent* event) override;

private:
  QMetaObject::Connection _focusWatch;
  QMetaObject::Connection _frameWatch;
};
