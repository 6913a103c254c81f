import QtQuick
import Tavlo.Ui

/// One of several tabs or choices on a line. Chosen is a tint, focus a ring.
TFocus {
    id: pill

    property alias text: words.text
    property bool selected: false
    property bool small: false

    label: text
    radius: height / 2
    focusScale: 1.05
    implicitWidth: words.width + (small ? 28 : 40)
    implicitHeight: Ui.px(small ? 34 : 40)

    Rectangle {
        anchors.fill: parent
        radius: pill.radius
        color: pill.selected ? C.over(C.alpha(C.accent, 0.22), C.card) : C.alpha(C.card, 0.8)
        border.color: pill.selected ? "transparent" : C.border
    }
    TText {
        id: words
        anchors.centerIn: parent
        size: pill.small ? 13.5 : 15.5
        weight: 700
        color: pill.selected ? C.accent3 : C.text
    }
}
