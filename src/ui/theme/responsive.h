#pragma once

#include "ui/theme/shared_singleton.h"

#include <QObject>
#include <QSize>
#include <QtQml/qqmlregistration.h>

class QWindow;

/// The size classes of the window, so that all layouts switch at the same thresholds.
class Responsive : public QObject, public SharedSingleton<Responsive> {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  Q_PROPERTY(bool isPhone READ isPhone NOTIFY changed FINAL)
  Q_PROPERTY(bool isWide READ isWide NOTIFY changed FINAL)
  Q_PROPERTY(bool roomyPreview READ roomyPreview NOTIFY changed FINAL)
  Q_PROPERTY(int posterExtent READ posterExtent NOTIFY changed FINAL)
  Q_PROPERTY(int pageInset READ pageInset NOTIFY changed FINAL)

public:
  static bool isPhone() { return get()._size.width() < 600; }
  static bool isWide() { return get()._size.width() >= 1000; }
  static bool roomyPreview() { return !isPhone() && get()._size.height() >= 520; }
  static int posterExtent() { return isPhone() ? 116 : 170; }
  /// Between the window's edges and what a page with a title shows.
  static int pageInset() { return isPhone() ? 20 : 64; }

  /// Follows the logical size of `window` from now on. Until then a television is assumed.
  static void watch(QWindow& window);

signals:
  void changed();

private:
  friend SharedSingleton;
  Responsive() = default;
  void resize(QSize size);

  QSize _size{1280, 720};
};
