import QtQuick
import Tavlo.Shell
import Tavlo.Ui

/// Says that something is being downloaded. A click leads to the downloads; it takes no focus.
Loader {
    active: downloads.text !== ""

    DownloadStatus { id: downloads }

    sourceComponent: Rectangle {
        id: chip

        readonly property color tone: downloads.downloading ? C.accent : C.muted

        width: caption.x + caption.width + 14
        height: caption.height + 18
        radius: height / 2
        color: C.surface
        border.color: downloads.downloading ? C.accent : C.border

        Spinner {
            id: spinner
            x: 12
            anchors.verticalCenter: parent.verticalCenter
            visible: downloads.progress < 0
            size: 15
            color: chip.tone
        }
        Arc {
            anchors.fill: spinner
            visible: !spinner.visible
            value: downloads.progress
            thickness: 2
            color: chip.tone
        }
        TText { id: caption; x: 36; y: 9; text: downloads.text; size: 13; weight: 600 }
        MouseArea {
            anchors.fill: parent
            cursorShape: Qt.PointingHandCursor
            onClicked: Pages.show("downloads")
        }
    }
}
