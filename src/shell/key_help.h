#pragma once

#include <QObject>
#include <QVariantList>
#include <QtQml/qqmlregistration.h>

/// What the keys do. Each line is `{ keys: ["OK"], text: "…" }`; one without keys is a heading.
/// A key that begins with "#" is a colour key, one that begins with ":" a pictogram.
class KeyHelp : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

public:
  /// `place` is "browse" or "live" in a section, "page" elsewhere, "player" or "playerLive".
  Q_INVOKABLE static QVariantList ofRemote(const QString& place, int seekStep);
  Q_INVOKABLE static QVariantList ofKeyboard();
};
