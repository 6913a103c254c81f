#pragma once

#include <QPainterPath>

enum class Typeface { Light, Bold, Black, Serif };

/// The outline of a line of text, 100 units to the em, on the baseline y = 0. `tracking` is added
/// between letters. The fonts stay unknown to the application that the peers run in.
QPainterPath lettering(const QString& text, Typeface face, double tracking = 0);

/// The outline scaled as a whole to fit the box, in its middle.
QPainterPath fitted(const QPainterPath& outline, const QRectF& box);
