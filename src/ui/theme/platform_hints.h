#pragma once

#include "ui/theme/shared_singleton.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

/// What the user has asked of all programs in the system's accessibility settings. Only Windows
/// tells; comfort mode asks for both everywhere. Interface thread only.
class PlatformHints : public QObject, public SharedSingleton<PlatformHints> {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  Q_PROPERTY(bool highContrast READ highContrast NOTIFY changed FINAL)
  /// No text moves by itself.
  Q_PROPERTY(bool reducedMotion READ reducedMotion NOTIFY changed FINAL)

public:
  struct Wishes {
    bool highContrast = false;
    bool reducedMotion = false;
    bool operator==(const Wishes&) const = default;
  };

  static bool highContrast();
  static bool reducedMotion();

  static void apply(Wishes wishes);

signals:
  void changed();

private:
  friend SharedSingleton;
  PlatformHints();

  Wishes _wishes;
};
