#pragma once

#include "pins/pin_question.h"

#include <QObject>
#include <QVariant>
#include <QtQml/qqmlregistration.h>

/// The controller of a `PinPad`. The digits never reach the view.
class PinEntry : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// A `PinQuestion`.
  Q_PROPERTY(QVariant question READ question WRITE setQuestion NOTIFY changed)
  Q_PROPERTY(QString title READ title NOTIFY changed)
  Q_PROPERTY(QString text READ text NOTIFY changed)
  Q_PROPERTY(QString error MEMBER _error NOTIFY changed)
  /// How many dots to draw, and how many of them are filled.
  Q_PROPERTY(int places READ places NOTIFY changed)
  Q_PROPERTY(int typed READ typed NOTIFY changed)

public:
  QVariant question() const { return QVariant::fromValue(_question); }
  void setQuestion(const QVariant& question);
  QString title() const { return _question.title; }
  QString text() const { return _question.text; }
  int places() const;
  int typed() const { return int(_digits.size()); }

  /// A PIN has four to six digits. The right one is taken with its last digit.
  Q_INVOKABLE void type(int digit);
  Q_INVOKABLE void submit();
  Q_INVOKABLE void erase();

signals:
  void accepted(const QString& pin);
  void refused();
  void changed();

private:
  bool isRight() const;

  PinQuestion _question;
  QString _digits;
  QString _error;
};
