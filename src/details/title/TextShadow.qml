import QtQuick
import Tavlo.Ui

/// Lies behind small texts that reach further into the picture than its veil: something bright may
/// be there. On a dark picture it can't be seen.
Glow {
    solid: true
    radius: 40
    spread: 40
    blur: 110
    color: C.veil(0.8)
}
