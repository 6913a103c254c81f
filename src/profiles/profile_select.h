#pragma once

#include "pins/pin_question.h"
#include "ui/lists/rows_model.h"

#include <QObject>
#include <QtQml/qqmlregistration.h>

/// What the picker shows of a profile.
struct ProfileRow {
  Q_GADGET
  Q_PROPERTY(QString profileId MEMBER profileId)
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(QString avatar MEMBER avatar)
  Q_PROPERTY(QString letters MEMBER letters)
  Q_PROPERTY(QString ground MEMBER ground)
  Q_PROPERTY(bool kids MEMBER kids)
  Q_PROPERTY(bool locked MEMBER locked)

public:
  QString profileId;
  QString name;
  QString avatar;
  QString letters;
  QString ground;
  bool kids = false;
  bool locked = false;

  bool operator==(const ProfileRow&) const = default;
};

/// Who is watching. Where an adult has a PIN, managing the profiles takes one.
class ProfileSelect : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(RowsModelBase* profiles READ profiles CONSTANT)
  /// A profile is then edited, not entered.
  Q_PROPERTY(bool managing READ isManaging NOTIFY changed)
  Q_PROPERTY(bool canAdd READ canAdd NOTIFY changed)
  Q_PROPERTY(bool offersSignIn READ offersSignIn NOTIFY changed)

public:
  /// In one household.
  static constexpr int mostProfiles = 6;

  ProfileSelect();

  RowsModelBase* profiles() { return &_profiles; }
  bool isManaging() const { return _isManaging; }
  bool canAdd() const;
  static bool offersSignIn();

  Q_INVOKABLE void choose(const QString& profileId);
  Q_INVOKABLE void add();
  Q_INVOKABLE void signIn();
  Q_INVOKABLE void startManaging() { detach(askToManage()); }
  Q_INVOKABLE void stopManaging();

signals:
  void changed();

private:
  void refresh();
  QCoro::Task<> askToManage();

  RowsModel<ProfileRow, &ProfileRow::profileId> _profiles{this};
  bool _isManaging = false;
  PinAtHand _pin; ///< that was given for it, if one was needed
  Turn _turn;
};
