import QtQuick
import Tavlo.Ui

/// One fact in a small frame.
Rectangle {
    id: chip

    property alias text: words.text
    property alias weight: words.weight
    property alias ink: words.color
    property string icon

    implicitWidth: row.width + 24
    implicitHeight: words.height + 13
    radius: 8
    color: C.surface
    border.color: C.border

    Row {
        id: row

        anchors.centerIn: parent
        spacing: 4

        Icon {
            anchors.verticalCenter: parent.verticalCenter
            visible: name !== ""
            name: chip.icon
            size: Ui.px(16)
            color: chip.ink
        }
        TText { id: words; size: 13 }
    }
}
