pragma ComponentBehavior: Bound

import QtQuick
import Tavlo.Ui

/// A short text whose digits are all equally wide, so that a running time doesn't dance.
Row {
    id: digits

    property string text
    property real size: 15
    property int weight: 400
    property color color: C.text

    baselineOffset: Ui.px(size) // the typeface's ascent is one em

    Repeater {
        model: digits.text.length

        TText {
            required property int index

            width: text >= "0" && text <= "9" ? font.pixelSize * 0.62 : implicitWidth
            horizontalAlignment: Text.AlignHCenter
            elide: Text.ElideNone
            text: digits.text.charAt(index)
            size: digits.size
            weight: digits.weight
            color: digits.color
        }
    }
}
