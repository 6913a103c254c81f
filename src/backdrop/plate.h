#pragma once

#include <QColor>
#include <QFont>
#include <QObject>
#include <QtQml/qqmlregistration.h>

/// The colours and the words that stand for a title without a cover; the same for one name on every
/// screen.
class Plate : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

public:
  using QObject::QObject;

  Q_INVOKABLE static QColor top(const QString& name);
  Q_INVOKABLE static QColor bottom(const QString& name);
  /// Of the pictogram on it.
  Q_INVOKABLE static QColor ink(const QString& name);
  /// With hyphens and line breaks between the syllables of words that are wider than `width`.
  Q_INVOKABLE static QString hyphenated(const QString& name, const QFont& font, double width);
};
