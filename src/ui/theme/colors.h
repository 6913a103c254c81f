#pragma once

#include <QColor>
#include <QString>

#include <optional>

/// Reads "#RRGGBB" or "#AARRGGBB"; the "#" may be missing.
std::optional<QColor> hexToColor(QString text);

/// "#RRGGBB" in upper case, without alpha: the stored form of a colour.
QString colorToHex(const QColor& color);

/// The same hue and saturation with `amount` (0..1) more lightness.
QColor lighten(const QColor& color, float amount);

/// The same hue and saturation, at most as light as `limit` (0..1).
QColor capLightness(const QColor& color, float limit);
