#pragma once

#include "store/source.h"

/// A stream's address as it travels to another device: placeholders stand for the login, and a tag
/// lets that device find the same source among its own.
struct StreamLink {
  QString tag; ///< empty when no source could be named
  QString address;

  /// None when a login would still show, or the address means nothing on another device.
  static std::optional<StreamLink> outgoing(const QString& address, const QList<Source>& sources,
                                            const Source* current);
  /// The address with this device's own login, which only the source's own server ever gets. None
  /// when the source is missing here, or the link leads where another device may not send us.
  std::optional<QString> incoming(const QList<Source>& sources) const;
  /// Whether one of these sources has its server there.
  static bool isOfHousehold(const QString& address, const QList<Source>& sources);
  /// The source that the tag names; null when this device doesn't have it.
  const Source* sourceAmong(const QList<Source>& sources) const;

  static QString tagOf(const Source& source);
  static bool holdsSecret(const QString& address, const QList<Source>& sources);

  bool operator==(const StreamLink&) const = default;
};
