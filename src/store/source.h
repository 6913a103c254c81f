#pragma once

#include "base/clock.h"
#include "base/json.h"

enum class SourceType { xtream, m3u, stalker };
QString sourceTypeName(SourceType type);

/// One configured provider. `url`, `user`, `pass` and `mac` are secrets: an address made from them
/// is stored only through `CredentialMarks`.
struct Source {
  QString id;
  SourceType type = SourceType::xtream;
  QString name;
  QString url; ///< as `cleanUrl` gives it
  QString user;
  QString pass;
  QString mac;
  qint64 createdAt = Clock::nowMs();
  /// Seals the addresses that a playlist or a portal hands out, which may hold logins that nobody
  /// has typed. `SourceList` makes it; a panel has none.
  QByteArray addressKey;

  /// Trimmed, and without "/" at its end.
  static QString cleanUrl(const QString& address);

  /// Holds the password in the clear.
  Json toJson() const;
  static std::optional<Source> fromJson(const Json& value);

  /// Names the provider account on every device, whatever its id is there. A secret, too.
  QString signature() const;
  /// Eight hexadecimal digits made of the signature.
  QString syncKey() const;

  // What its kind of provider can do. `Provider` answers the rest.

  /// Playlists know their categories by name, all others by id.
  bool categoriesByName() const { return type == SourceType::m3u; }
  /// An address can be kept and plays on another day. A playlist may name new ones at each fetch.
  bool addressesLast() const { return type == SourceType::xtream; }
  /// An address is made for one play, and so can't be had ahead of it.
  bool linksWorkOnce() const { return type == SourceType::stalker; }
  /// Addresses are made from its login, without asking.
  bool buildsAddresses() const { return type == SourceType::xtream; }
  /// A kind of titles comes as one list. A portal's comes page by page.
  bool listsAtOnce() const { return type != SourceType::stalker; }
  /// It answers about a single film or channel at once, and so has a guide of its own.
  bool describesTitles() const { return type == SourceType::xtream; }
  /// Its archive is asked by time. A portal's gives whole programmes, and only those that it lists.
  bool replaysAnyTime() const { return type != SourceType::stalker; }

  bool operator==(const Source&) const = default;
};

/// The lower-case host of an address, without scheme and port.
QString hostOf(const QString& address);
