import QtQuick
import Tavlo.Artwork
import Tavlo.Details
import Tavlo.Ui

/// A title's logo, else its name in writing.
Item {
    id: block

    required property TitleArtwork artwork
    property string name

    implicitHeight: Math.max(84, written.height)

    TText {
        id: written

        anchors.verticalCenter: parent.verticalCenter
        width: block.width
        opacity: block.artwork.awaitsLogo || logo.ready ? 0 : 1
        text: block.name
        size: text.length > 36 || width < 592 ? 30 : 40
        weight: 800
        tracking: -0.4
        leading: 1.1
        lines: 2

        Behavior on opacity { NumberAnimation { duration: Perf.anim(350) } }
    }
    PictureView {
        id: logo

        anchors.verticalCenter: parent.verticalCenter
        width: Math.min(380, block.width)
        height: 84
        opacity: ready ? 1 : 0
        source: C.isLight ? "" : block.artwork.logo
        pictureWidth: LogoArt.width
        whole: true
        alignment: Qt.point(0, 0.5)

        Behavior on opacity { NumberAnimation { duration: Perf.anim(350) } }
    }
}
