#pragma once

#include "base/waiting.h"
#include "curation/launch_something.h"

#include <QtQml/qqmlregistration.h>

/// Offers the picks one after the other, and plays the one that the user lets pass. Says so when
/// there is none.
QCoro::Task<> offerPicks(QList<LaunchPick> picks);

/// The controller of the page "surprise", which answers the place of the pick to launch.
class LaunchPicker : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// A list of `LaunchPick`.
  Q_PROPERTY(QVariant picks READ picks WRITE setPicks NOTIFY changed)
  /// The `MediaItem` whose pictures are shown.
  Q_PROPERTY(QVariant item READ item NOTIFY changed)
  Q_PROPERTY(QString title READ title NOTIFY changed)
  Q_PROPERTY(QString reason READ reason NOTIFY changed)
  Q_PROPERTY(int secondsLeft READ secondsLeft NOTIFY ticked)
  /// The same, from 1 to 0.
  Q_PROPERTY(double shareLeft READ shareLeft NOTIFY ticked)
  /// The count stands still while this is false: nobody can say no to what they don't see.
  Q_PROPERTY(bool counting READ isCounting WRITE setCounting NOTIFY ticked)

public:
  static constexpr int seconds = 5;

  using QObject::QObject;

  Q_INVOKABLE void launch();
  Q_INVOKABLE void pass();

  QVariant picks() const { return QVariant::fromValue(_picks); }
  void setPicks(const QVariant& picks);
  QVariant item() const;
  QString title() const;
  QString reason() const { return _picks.value(_place).reason; }
  int secondsLeft() const { return _secondsLeft; }
  double shareLeft() const { return double(_secondsLeft) / seconds; }
  bool isCounting() const { return _isCounting; }
  void setCounting(bool counting);

signals:
  void changed();
  void ticked();
  /// Invalid when all were passed.
  void decided(const QVariant& place);

private:
  void countAnew();

  QList<LaunchPick> _picks;
  int _place = 0;
  int _secondsLeft = seconds;
  bool _isCounting = false;
  Timer _tick;
};
