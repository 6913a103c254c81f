#pragma once

#include "base/waiting.h"
#include "store/profile.h"

#include <QObject>
#include <QVariant>
#include <QtQml/qqmlregistration.h>

/// What a PIN is asked for, and which one is right.
struct PinQuestion {
  QString title;
  QString text;
  std::function<bool(const QString& pin)> accepts;
  QString refusal;    ///< empty: "Wrong PIN"
  bool isNew = false; ///< only the user knows when it is complete

  static PinQuestion ofProfile(const Profile& profile);
  /// Any adult's PIN; `text` says what for.
  static PinQuestion ofAdults(const QString& text);
  static PinQuestion toManageProfiles();
};

/// Asks until the PIN is right, and gives it; none after BACK.
QCoro::Task<std::optional<QString>> askPin(PinQuestion question);
/// Whether an adult lets it happen. Nobody is asked while one is watching, or where none has a PIN.
QCoro::Task<bool> askAnAdult(PinQuestion question);
/// Asks for a new PIN, twice.
QCoro::Task<std::optional<QString>> askNewPin();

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
