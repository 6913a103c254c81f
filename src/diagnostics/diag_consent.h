#pragma once

#include <QObject>
#include <QtQml/qqmlregistration.h>

/// The one question whether diagnostics may be sent. Until `applyAtBoot` nothing can leave; while
/// the question is pending, records wait in memory.
class DiagConsent : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// In the interface's language; empty when no web site is configured.
  Q_PROPERTY(QString policyUrl READ policyUrl CONSTANT)

public:
  static bool pending();
  static void applyAtBoot();
  /// Stores the answer, and releases or drops what waited. Also for the switch in the settings.
  static void answer(bool yes);
  static QString policyUrl();

  /// The screen's two buttons: only the first press counts.
  Q_INVOKABLE static void choose(bool yes);
};
