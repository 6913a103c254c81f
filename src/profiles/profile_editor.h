#pragma once

#include "base/result.h"
#include "base/waiting.h"
#include "store/profile.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

QCoro::Task<> createProfile();
/// A profile with a PIN is edited only with that PIN, one with limits also with an adult's. One
/// without a PIN takes an adult's, unless it is a child's: else a child could give it a PIN.
QCoro::Task<> editProfile(Profile profile);

/// The form of one profile. Nothing is stored before `save`.
class ProfileEditor : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// Empty for a new one.
  Q_PROPERTY(QString profileId READ profileId WRITE load NOTIFY changed)
  Q_PROPERTY(QString name READ name WRITE setName NOTIFY changed)
  Q_PROPERTY(QString avatar READ avatar WRITE setAvatar NOTIFY changed)
  Q_PROPERTY(bool kids READ isKids WRITE setKids NOTIFY changed)
  Q_PROPERTY(bool hasPin READ hasPin NOTIFY changed)
  Q_PROPERTY(bool canRemove READ canRemove NOTIFY changed)
  /// An own picture lies with the account.
  Q_PROPERTY(bool offersOwnPicture READ offersOwnPicture CONSTANT)
  Q_PROPERTY(bool uploading MEMBER _isUploading NOTIFY changed)
  Q_PROPERTY(bool busy MEMBER _isBusy NOTIFY changed)
  Q_PROPERTY(QString error MEMBER _error NOTIFY changed)

public:
  ProfileEditor();

  QString profileId() const { return _isNew ? QString() : _draft.id; }
  QString name() const { return _draft.name; }
  QString avatar() const { return _draft.avatar; }
  bool isKids() const { return _draft.kids; }
  bool hasPin() const { return !_draft.pin.isEmpty(); }
  bool canRemove() const;
  static bool offersOwnPicture();

  void load(const QString& profileId);
  void setName(const QString& name);
  void setAvatar(const QString& avatar);
  void setKids(bool kids);

  Q_INVOKABLE void changePin() { detach(askAboutPin()); }
  Q_INVOKABLE void choosePicture() { detach(askForPicture()); }
  Q_INVOKABLE void save();
  /// BACK: asks first what is to become of changes.
  Q_INVOKABLE void leave();
  Q_INVOKABLE void remove() { detach(askToRemove()); }

signals:
  void changed();
  /// The profile is stored or removed, or the form is left.
  void finished();

private:
  QCoro::Task<> askAboutPin();
  QCoro::Task<> askForPicture();
  QCoro::Task<> askToRemove();
  QCoro::Task<> finishAfter(QCoro::Task<Result<>> change);

  Profile _draft;
  Profile _unchanged = _draft;
  bool _isNew = true;
  bool _isBusy = false;
  bool _isUploading = false;
  QString _error;
  Turn _life;
};
