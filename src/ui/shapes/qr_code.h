#pragma once

#include <QImage>
#include <QQuickPaintedItem>

/// A text as a QR code, black on white. Put it on a white ground with a margin.
class QrCode : public QQuickPaintedItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QString text READ text WRITE setText NOTIFY textChanged FINAL)

public:
  using QQuickPaintedItem::QQuickPaintedItem;

  const QString& text() const { return _text; }
  void setText(const QString& text);
  void paint(QPainter* painter) override;

signals:
  void textChanged();

private:
  QString _text;
  QImage _modules; ///< one pixel each
};
