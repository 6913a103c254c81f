#pragma once

#include "ui/theme/shared_singleton.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

/// Whether the interface spares the machine (low-performance mode) or the eyes (comfort mode).
/// Either one means reduced effects: no animation, blur or shadow. Interface thread only.
class Perf : public QObject, public SharedSingleton<Perf> {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  Q_PROPERTY(bool reduced READ reduced NOTIFY changed FINAL)
  Q_PROPERTY(bool low READ low NOTIFY changed FINAL)
  Q_PROPERTY(bool comfort READ comfort NOTIFY changed FINAL)
  Q_PROPERTY(int cacheExtent READ cacheExtent NOTIFY changed FINAL)

public:
  static bool low() { return get()._low; }
  static bool comfort() { return get()._comfort; }
  static bool reduced() { return low() || comfort(); }
  /// The automatic mode chose low performance only because the device is a television.
  static bool probation() { return get()._probation; }
  static bool onProbation() { return probation() && reduced(); }
  /// How far beyond its edges a list builds its rows.
  static int cacheExtent() { return reduced() ? 120 : 320; }

  /// The duration of an animation that reduced effects remove.
  Q_INVOKABLE static int anim(int milliseconds);

  /// `mode` is "low", "high" or "auto"; the hints count only when it is neither of the first two.
  static void applyMode(const QString& mode, bool degraded, bool sticky = false,
                        bool startLightOnTv = false);
  static void setComfort(bool on);

signals:
  void changed();

private:
  friend SharedSingleton;
  Perf() = default;

  bool _low = false;
  bool _comfort = false;
  bool _probation = false;
};

/// The policy for motion that guides the eye, and so is shortened rather than removed.
class Motion : public QObject, public SharedSingleton<Motion> {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  Q_PROPERTY(bool rich READ rich NOTIFY changed FINAL)

public:
  static bool rich() { return !Perf::reduced(); }
  Q_INVOKABLE static int guide(int milliseconds);

signals:
  void changed();

private:
  friend SharedSingleton;
  Motion();
};
