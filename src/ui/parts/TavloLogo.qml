import QtQuick
import Tavlo.Ui

/// The logo mark.
Item {
    id: logo

    property real size: 32

    implicitWidth: size
    implicitHeight: size

    PictureView {
        id: mark

        anchors.fill: parent
        source: "qrc:/assets/branding/mark.svg"
        pictureWidth: logo.size
        whole: true
    }

    Icon {
        name: mark.failed ? "play_circle-fill" : ""
        size: logo.size
        color: C.accent
    }
}
