import QtQuick
import Tavlo.Ui

/// A quiet way on: words without a frame, underlined when they have the focus.
TFocus {
    id: link

    property string text
    property string icon
    property color focusColor: C.text

    readonly property color _ink: highlighted ? focusColor : C.alpha(C.text, 0.7)

    implicitWidth: row.width + 24
    implicitHeight: row.height + 18
    label: text
    radius: 8
    ownLook: true
    focusScale: 1.03

    Rectangle {
        anchors.fill: parent
        visible: link.highlighted
        radius: link.radius
        color: C.ink(0.1)
    }
    Row {
        id: row
        anchors.centerIn: parent
        spacing: 6

        Loader {
            anchors.verticalCenter: parent.verticalCenter
            active: link.icon !== ""
            visible: active
            sourceComponent: Icon { name: link.icon; size: 17; color: link._ink }
        }
        TText { text: link.text; size: 14; weight: 700; color: link._ink; font.underline: link.highlighted }
    }
}
