#pragma once

#include <QColor>
#include <QObject>
#include <QtQml/qqmlregistration.h>

/// Finds what to show for a channel: the provider's logo, else one guessed from its name in the
/// public repository of logos, else its initials. An address that a server refused is never tried
/// again.
class ChannelLogos : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

public:
  /// Empty without a known country tag, or when no host of logos is configured.
  static QString guess(const QString& name);

  /// The first address that has not failed yet, else one that may return; empty when none is left.
  Q_INVOKABLE static QString candidate(const QString& name, const QString& cover);
  Q_INVOKABLE static void noteFailed(const QString& address, bool mayReturn);

  /// "CS" for "Canal+ Sport"; may be empty.
  Q_INVOKABLE static QString initials(const QString& name);
  /// The ground of the initials: always the same for one name.
  Q_INVOKABLE static QColor ground(const QString& name);
};
