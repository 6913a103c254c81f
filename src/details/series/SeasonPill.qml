import QtQuick
import Tavlo.Ui

/// A pill of the season bar.
TFocus {
    id: chip

    property alias text: words.text
    property bool selected: false
    property color ink: C.text

    label: text
    implicitWidth: words.width + 36
    implicitHeight: Ui.px(20) + 20
    radius: height / 2
    focusScale: 1.05
    ownLook: true

    Rectangle {
        anchors.fill: parent
        radius: chip.radius
        color: chip.selected ? C.accent : chip.highlighted ? C.over(C.alpha(C.accent, 0.22), C.card) : C.card
        border.width: chip.highlighted ? 2.5 : 1
        border.color: chip.highlighted ? (chip.selected ? C.focus : C.accent3) : chip.selected ? C.accent : C.border
    }
    TText { id: words; anchors.centerIn: parent; weight: 600; color: chip.selected ? C.bg : chip.ink }
}
