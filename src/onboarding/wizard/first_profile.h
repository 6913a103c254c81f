#pragma once

#include "base/result.h"
#include "base/waiting.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

/// The household's first profile, and on request one for a child, with a PIN on the adult's.
/// Saving again changes the same profile. A first start that was broken off goes on with what was
/// saved then, except the PIN: it may be forgotten by now, and has to be typed again.
class FirstProfile : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("It belongs to the wizard.")
  Q_PROPERTY(QString name MEMBER _name NOTIFY changed)
  Q_PROPERTY(QString avatar MEMBER _avatar NOTIFY changed)
  Q_PROPERTY(bool addKids MEMBER _addKids NOTIFY changed)
  Q_PROPERTY(QString kidName MEMBER _kidName NOTIFY changed)
  Q_PROPERTY(QString pin MEMBER _pin NOTIFY changed)
  Q_PROPERTY(bool busy READ isBusy NOTIFY changed)

public:
  explicit FirstProfile(QObject* parent = nullptr);

  bool isBusy() const { return _busy; }
  /// What stands in the way is told in a toast.
  Q_INVOKABLE void save();

signals:
  void changed();
  /// The profile is stored, and is the one who watches.
  void saved();

private:
  QString objection() const;
  QCoro::Task<> store();
  void setBusy(bool busy);

  QString _name;
  QString _avatar;
  bool _addKids = false;
  QString _kidName;
  QString _pin;
  bool _busy = false;
  QString _createdId;
  Turn _life;
};
