#pragma once

#include <QColor>
#include <QObject>
#include <QVariant>
#include <QtQml/qqmlregistration.h>

/// One of the avatars that ship with the program.
struct ProfileAvatarChoice {
  Q_GADGET
  QML_VALUE_TYPE(profileAvatarChoice)
  Q_PROPERTY(QString label MEMBER label)
  Q_PROPERTY(QString address READ address)

public:
  QString id;
  QString label;

  QString filename() const { return u"tavlo-v1-%1.png"_qs.arg(id); }
  /// What a profile stores: the picture on the product's site, which other devices can show too.
  QString address() const;

  bool operator==(const ProfileAvatarChoice&) const = default;

  /// The first is the default for an adult, the last for a child.
  static const QList<ProfileAvatarChoice>& builtIn();
  /// The one that a profile's avatar names, by id or by address; null for any other.
  static const ProfileAvatarChoice* find(const QString& avatar);
};

/// What `ProfileAvatar` and `ProfileAvatarPicker` need to know.
class Avatars : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  Q_PROPERTY(QVariantList builtIn READ builtIn CONSTANT FINAL)

public:
  static QVariantList builtIn();

  /// Where the picture of a profile's avatar is found; empty when it has none. Those that ship are
  /// never fetched.
  Q_INVOKABLE static QString picture(const QString& avatar);
  /// What stands in for a picture: the profile's icon text, or its initial, on its colour.
  Q_INVOKABLE static QString letters(const QString& name, const QString& icon);
  Q_INVOKABLE static QColor ground(const QString& name, const QString& color);
};
