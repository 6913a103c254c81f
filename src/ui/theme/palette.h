#pragma once

#include "ui/theme/shared_singleton.h"

#include <QColor>
#include <QList>
#include <QObject>
#include <QtQml/qqmlregistration.h>

/// The three accent colours of a palette, from the strongest to the palest.
struct AccentTriple {
  QColor first, second, third;
  bool operator==(const AccentTriple&) const = default;
};

/// A palette that the user can choose.
struct NamedPalette {
  QString name;
  AccentTriple colors;
};

/// Every colour of the interface: a dark or light set of neutrals, and the palette's accents.
/// Interface thread only. It stores no setting; a binding that reads it follows every change.
class C : public QObject, public SharedSingleton<C> {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  Q_PROPERTY(bool isLight READ isLight NOTIFY changed FINAL)
  Q_PROPERTY(QColor bg READ bg NOTIFY changed FINAL)
  Q_PROPERTY(QColor bg2 READ bg2 NOTIFY changed FINAL)
  Q_PROPERTY(QColor surface READ surface NOTIFY changed FINAL)
  Q_PROPERTY(QColor card READ card NOTIFY changed FINAL)
  Q_PROPERTY(QColor border READ border NOTIFY changed FINAL)
  Q_PROPERTY(QColor badge READ badge NOTIFY changed FINAL)
  Q_PROPERTY(QColor text READ text NOTIFY changed FINAL)
  Q_PROPERTY(QColor muted READ muted NOTIFY changed FINAL)
  Q_PROPERTY(QColor body READ body NOTIFY changed FINAL)
  Q_PROPERTY(QColor focus READ focus NOTIFY changed FINAL)
  Q_PROPERTY(QColor navIdle READ navIdle NOTIFY changed FINAL)
  Q_PROPERTY(QColor danger READ danger NOTIFY changed FINAL)
  Q_PROPERTY(QColor warning READ warning NOTIFY changed FINAL)
  Q_PROPERTY(QColor success READ success NOTIFY changed FINAL)
  Q_PROPERTY(QColor gold READ gold NOTIFY changed FINAL)
  Q_PROPERTY(QColor accent READ accent NOTIFY changed FINAL)
  Q_PROPERTY(QColor accent2 READ accent2 NOTIFY changed FINAL)
  Q_PROPERTY(QColor accent3 READ accent3 NOTIFY changed FINAL)
  Q_PROPERTY(QColor onTint READ onTint NOTIFY changed FINAL)

public:
  static bool isLight() { return get()._light; }

  static QColor bg() { return byMode(0x08070C, 0xF4F2F7); }
  static QColor bg2() { return byMode(0x0D0B12, 0xFFFFFF); }
  static QColor surface() { return byMode(0x141118, 0xFFFFFF); }
  static QColor card() { return byMode(0x1B1723, 0xEBE8F0); }
  static QColor border() { return byMode(0x2A2536, 0xD5D0DD); }
  static QColor badge() { return byMode(0x221D2E, 0xE2DEE9); }
  static QColor text() { return byMode(0xF2F0F6, 0x17141D); }
  static QColor muted() { return byMode(0xB4ADBF, 0x5B5566); }
  static QColor body() { return byMode(0xC9D2E3, 0x2E2938); }
  static QColor focus() { return byMode(0xFFFFFF, 0x17141D); }
  static QColor navIdle() { return byMode(0xC8D3E6, 0x423C4E); }
  static QColor danger() { return byMode(0xFF6B6B, 0xC62828); }
  static QColor warning() { return byMode(0xFFB74D, 0xA85A00); }
  static QColor success() { return byMode(0x4ADE80, 0x15803D); }
  static QColor gold() { return byMode(0xFFC94D, 0x9A6B00); }

  static QColor accent() { return get()._accents.first; }
  static QColor accent2() { return get()._accents.second; }
  static QColor accent3() { return get()._accents.third; }
  /// Text and pictograms on a selected item, which is tinted with the accent.
  static QColor onTint();

  /// Faint strokes and fills that stand out from the background in either mode.
  Q_INVOKABLE static QColor ink(qreal opacity);
  /// What is laid over artwork so that text on it can be read.
  Q_INVOKABLE static QColor veil(qreal opacity);
  /// `color` at another opacity.
  Q_INVOKABLE static QColor alpha(QColor color, qreal opacity);
  /// The colour `share` (0..1) of the way from one colour to another.
  Q_INVOKABLE static QColor mix(const QColor& from, const QColor& to, qreal share);
  /// The one colour that looks like a translucent `top` laid over `under`.
  Q_INVOKABLE static QColor over(const QColor& top, const QColor& under);

  /// The palettes in the order of their swatches; the first is the default.
  static const QList<NamedPalette>& palettes();

  /// Switches between the dark and the light set and keeps the palette.
  static void applyMode(bool light);
  /// Takes the palette of that name; an unknown name takes the default.
  static void applyTheme(const QString& name);
  /// Derives a palette from one colour.
  static void applyAccent(const QColor& color);

signals:
  void changed();

private:
  friend SharedSingleton;
  friend class AmbientAccent;

  C();
  static QColor byMode(QRgb dark, QRgb light) { return {isLight() ? light : dark}; }
  AccentTriple accentsOfPalette() const;
  void setAccent(const AccentTriple& base);
  void show(const AccentTriple& accents);

  bool _light = false;
  AccentTriple _base;    ///< as chosen, before the light mode darkens it
  AccentTriple _accents; ///< as shown
};

/// Tints the accents with a colour taken from artwork, for as long as a page shows that artwork.
class AmbientAccent {
public:
  static void push(const QColor& color);
  /// Ends one push. The last one brings back the palette that is chosen by then.
  static void pop();

private:
  static inline int _depth = 0;
};
