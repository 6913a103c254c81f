#pragma once

#include "base/json.h"
#include "store/source.h"

/// Keeps a source's login out of files. Whatever stores an address passes it through `hide`, which
/// puts marks such as "{tavlo:pass}" in place of user name, password and device address, and gives
/// it to `fill` before use. A playlist's login is taken from its address.
///
/// Playlists and portals also hand out logins of their own, in every shape. So each of their
/// addresses but a plain picture's is sealed whole under the source's key: "{tavlo:sealed=…}".
///
/// `fill(hide(text))` is `text`, hiding twice changes nothing more, and a text without marks passes
/// `fill` as it is. A value: make it once for many texts, on any thread.
class CredentialMarks {
public:
  /// Changes nothing.
  CredentialMarks() = default;
  explicit CredentialMarks(const Source& source);
  /// For data that belongs to no one source: each mark also names its source.
  explicit CredentialMarks(const QList<Source>& sources);

  [[nodiscard]] QString hide(QString text) const;
  QString fill(QString text) const;
  /// Every text inside the value that could be an address or a part of one.
  [[nodiscard]] Json hideIn(Json value) const;
  Json fillIn(Json value) const;

  /// Whether the address holds something that looks like a login and is no mark.
  static bool showsLogin(const QString& address);

private:
  struct Secret {
    QString text;
    QString mark;
  };
  void addSource(const Source& source, const QString& owner);
  QString sealed(const QString& text) const;
  QString unsealed(const QString& text) const;

  QList<Secret> _secrets;  // longest first: one may hold another
  QList<QByteArray> _keys; // the first seals, any may open
};
