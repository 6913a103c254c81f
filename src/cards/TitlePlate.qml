import QtQuick
import Tavlo.Backdrop
import Tavlo.Ui

/// Stands in for the picture of a title that has none: its name, on a colour of its own.
Shade {
    id: plate

    property string name
    property string icon: "movie"

    readonly property real _zoom: Math.max(0.7, Math.min(1.5, Math.min(width, height) / 134))

    colors: [Plate.top(name), Plate.bottom(name)]
    from: Qt.point(0.3, 0)
    to: Qt.point(0.7, 1)

    Column {
        anchors.centerIn: parent
        width: parent.width - 20
        spacing: 8

        Icon {
            anchors.horizontalCenter: parent.horizontalCenter
            name: plate.icon
            size: Math.round(34 * plate._zoom)
            color: Plate.ink(plate.name)
        }
        CentredText {
            visible: plate.width >= 72
            text: plate.name
            size: 16 * plate._zoom
            weight: 700
            lines: plate.height > plate.width ? 4 : 2
            color: "#F2F0F6"
        }
    }
}
