import QtQuick
import Tavlo.Ui
import Tavlo.Artwork

/// A title's logo; its name where it has none, or while that loads.
Item {
    id: heading

    property string logo
    property alias name: words.text
    property alias lines: words.lines
    property size logoSize

    implicitHeight: picture.ready ? logoSize.height : words.height

    TText {
        id: words
        width: parent.width
        anchors.verticalCenter: parent.verticalCenter
        visible: !picture.ready
        size: 23
        weight: 800
        tracking: -0.2
        leading: 1.15
    }
    PictureView {
        id: picture
        width: Math.min(heading.logoSize.width, heading.width)
        height: heading.logoSize.height
        source: heading.logo
        pictureWidth: LogoArt.width
        whole: true
        alignment: Qt.point(0, 0.5)
        opacity: ready ? 1 : 0

        Behavior on opacity { NumberAnimation { duration: Perf.anim(300) } }
    }
}
