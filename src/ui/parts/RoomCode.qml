import QtQuick
import Tavlo.Ui

/// A code that is read across the room. Give it a width: it shrinks to fit.
TText {
    size: 52
    weight: 800
    tracking: 6
    color: C.accent3
    horizontalAlignment: Text.AlignHCenter
    fontSizeMode: Text.HorizontalFit
}
