#pragma once

#include "base/bounded_map.h"
#include "base/limiter.h"
#include "media/media_item.h"
#include "ui/theme/shared_singleton.h"

#include <QtQml/qqmlregistration.h>

/// Looks up and decodes the title logos of films and series ahead of need, so that they appear
/// without a flash. They are drawn for dark grounds, so nothing happens in the light mode, nor
/// without a backend. Interface thread only; no failure reaches the user.
class LogoArt : public QObject, public SharedSingleton<LogoArt> {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  /// The `pictureWidth` at which a logo must be shown to find the warm picture.
  Q_PROPERTY(int width READ width NOTIFY changed FINAL)

public:
  static int width();
  /// Whether to show this logo rather than the title as text.
  Q_INVOKABLE static bool shows(const QString& address);

  static bool isWarm(const QString& address);
  /// Ends when the logo is decoded, has failed, or takes too long; the decoding goes on then.
  static QCoro::Task<> warm(QString address, Millis timeout = 900ms);

  /// A card of this title was built. The newest cards are served first, two at a time. While
  /// the focus travels nothing is asked, and only the last cards are remembered.
  Q_INVOKABLE static void prefetch(const MediaItem& item, bool warm);
  /// A card got the focus; when that rests there, its logo is warmed at once.
  Q_INVOKABLE static void focused(const MediaItem& item);

signals:
  void changed();

private:
  friend SharedSingleton;
  LogoArt();
  void rest(const MediaItem& focused);
  QCoro::Task<> lookUp(MediaItem item, bool warms);

  static constexpr int mostWaiting = 24;

  BoundedMap<QString> _warm{400}; ///< address and width
  BoundedMap<QString> _asked{3000};
  Limiter _lookups{
      {.places = [] { return 2; }, .order = Limiter::NewestFirst, .mostWaiting = mostWaiting}};
  QList<std::pair<MediaItem, bool>> _putOff; ///< the arguments of `prefetch`
  Timer _focusTimer;
};
