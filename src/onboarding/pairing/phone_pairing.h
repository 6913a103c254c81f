#pragma once

#include "base/waiting.h"
#include "store/source.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

/// Shows a code, and waits until a phone has sent a source under it.
class PhonePairing : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(State state MEMBER _state NOTIFY changed)
  Q_PROPERTY(QString code MEMBER _code NOTIFY changed)
  /// The web page for the phone: short enough to type, and whole with the code.
  Q_PROPERTY(QString shortAddress READ shortAddress CONSTANT)
  Q_PROPERTY(QString address READ address NOTIFY changed)

public:
  enum State { Asking, Waiting, Expired, Failed };
  Q_ENUM(State)

  /// It takes the backend, and the web site that has the page.
  static bool isOffered();
  /// Shows the dialog; none when the user leaves it.
  static QCoro::Task<std::optional<Source>> ask();

  explicit PhonePairing(QObject* parent = nullptr);

  static QString shortAddress();
  QString address() const;
  Q_INVOKABLE void start() { detach(pair()); }
  Q_INVOKABLE void cancel() { _attempt.end(); }

signals:
  void changed();
  /// With a `Source`, as it was typed.
  void received(const QVariant& source);

private:
  QCoro::Task<> pair();
  void enter(State state);

  State _state = Asking;
  QString _code;
  Turn _attempt;
};
