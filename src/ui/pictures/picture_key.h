#pragma once

#include <QHashFunctions>
#include <QString>

/// One decoded picture. Warming, showing and evicting meet in one entry by making the same key.
struct PictureKey {
  QString address;      ///< the address that is really asked
  int width = 0;        ///< in pixels of the screen
  bool proxied = false; ///< asked of the backend's image proxy, with the access token
  int blur = 0;         ///< the sigma, in pixels of the picture, of a blur made here

  bool operator==(const PictureKey&) const = default;
  friend size_t qHash(const PictureKey& key, size_t seed) {
    return qHashMulti(seed, key.address, key.width, key.proxied, key.blur);
  }
};

/// A picture as a screen wishes to show it.
struct PictureWish {
  QString url;          ///< as the provider gave it, or "qrc:/…" for one that ships
  qreal width = 0;      ///< in logical pixels
  int bucket = 0;       ///< a width to ask the proxy for, in place of the nearest usual one
  qreal blur = 0;       ///< a sigma in logical pixels
  qreal pixelRatio = 1; ///< of the window
  int windowWidth = 0;  ///< in logical pixels

  PictureKey key() const;
  /// The tiny blurred stand-in to show meanwhile; its address is empty when there is none.
  PictureKey previewKey() const;
};

/// The address at which the backend's proxy serves `url` in one of a few widths. The address itself
/// when it is not on the web, holds a login or lies on the backend already, or when there is none.
QString proxiedUrl(const QString& url, int pixelWidth, int bucket = 0);
