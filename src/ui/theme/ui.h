#pragma once

#include "ui/theme/shared_singleton.h"

#include <QColor>
#include <QObject>
#include <QtQml/qqmlregistration.h>

/// The typeface, the size of texts and the strength of the focus mark. Comfort mode enlarges the
/// texts and strengthens the focus whatever is set here. Interface thread only.
class Ui : public QObject, public SharedSingleton<Ui> {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  Q_PROPERTY(qreal textScale READ textScale NOTIFY changed FINAL)
  Q_PROPERTY(bool strongFocus READ strongFocus NOTIFY changed FINAL)
  Q_PROPERTY(QColor focusColor READ focusColor NOTIFY focusColorChanged FINAL)
  Q_PROPERTY(qreal focusWidth READ focusWidth NOTIFY changed FINAL)
  Q_PROPERTY(QString family READ family CONSTANT FINAL)
  Q_PROPERTY(int tooltipDelay READ tooltipDelay CONSTANT FINAL)

public:
  static qreal textScale();
  static bool strongFocus();
  /// Colour and width of the ring around a focused button.
  static QColor focusColor();
  static qreal focusWidth() { return strongFocus() ? 4.0 : 2.5; }
  /// The family of all texts. The first call loads the fonts that ship with the program.
  static QString family();
  static int tooltipDelay() { return 500; }

  /// A font size, or a length that must grow with the texts, at the current text scale.
  Q_INVOKABLE static int px(qreal size);

  /// Limited to 1.0 .. 1.3.
  static void setTextScale(qreal scale);
  static void setStrongFocus(bool on);

signals:
  void changed();
  void focusColorChanged();

private:
  friend SharedSingleton;
  Ui();

  qreal _textScale = 1;
  bool _strongFocus = false;
};
