import QtQuick
import Tavlo.Ui

/// One of several tabs or choices on a line. Chosen is a tint, focus a ring.
TFocus {
    id: pill

    property alias text: words.text
    property alias icon: pictogram.name
    property bool selected: false
    property bool small: false

    readonly property real _iconRoom: icon === "" ? 0 : pictogram.size + 4

    label: text
    radius: height / 2
    focusScale: 1.05
    implicitWidth: words.width + _iconRoom + (small ? 28 : 40)
    implicitHeight: Ui.px(small ? 34 : 40)

    Rectangle {
        anchors.fill: parent
        radius: pill.radius
        color: pill.selected ? C.over(C.alpha(C.accent, 0.22), C.card) : C.alpha(C.card, 0.8)
        border.color: pill.selected ? "transparent" : C.border
    }
    Icon {
        id: pictogram

        x: words.x - size - 8
        anchors.verticalCenter: parent.verticalCenter
        size: Ui.px(18)
        color: pill.selected ? C.accent3 : C.muted
    }
    TText {
        id: words
        anchors.centerIn: parent
        anchors.horizontalCenterOffset: pill._iconRoom / 2
        size: pill.small ? 13.5 : 15.5
        weight: 700
        color: pill.selected ? C.accent3 : C.text
    }
}
