import QtQuick
import Tavlo.Ui

/// A centred text as wide as what holds it.
TText {
    width: parent.width
    horizontalAlignment: Text.AlignHCenter
    lines: 0
}
