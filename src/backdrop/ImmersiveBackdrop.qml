import QtQuick
import QtQuick.Window
import Tavlo.Backdrop
import Tavlo.Ui

/// The large picture behind a title, under veils that keep texts readable. Without a picture it
/// is the wash of the cover. Its children, a trailer for example, lie between picture and veils.
Item {
    id: backdrop

    property string url
    property string cover
    /// The title as its card shows it; it gives the colours when there is no cover either.
    property string name
    property color tint: "transparent"
    /// Takes tint and veils away.
    property bool clear: false
    /// How far the page on it is scrolled; the picture darkens with that.
    property real scrolled: 0
    property alias longTexts: veil.longTexts
    default property alias video: videoLayer.data

    /// The picture couldn't be had, and the wash is drawn for good.
    readonly property bool failed: held.shown !== "" && held.shown === _failed
    property string _failed

    HeldPicture {
        id: held
        address: sharp(backdrop.url)
        pictureWidth: 1280 / backdrop.Screen.devicePixelRatio
        bucket: 1280
    }

    CrossFade {
        anchors.fill: parent
        key: held.shown || backdrop.cover + "|" + backdrop.name
        content: ({ url: held.shown, cover: backdrop.cover, name: backdrop.name })
        held: held.waiting
        opaque: true
        duration: Perf.anim(520)

        delegate: Item {
            id: sheet

            required property var content

            anchors.fill: parent

            Wash {
                anchors.fill: parent
                visible: !picture.ready
                cover: sheet.content.cover
                name: sheet.content.name
            }
            PictureView {
                id: picture
                anchors.fill: parent
                source: sheet.content.url
                pictureWidth: held.pictureWidth
                bucket: held.bucket
                alignment: Qt.point(0.5, 0)
                onFailedChanged: backdrop._failed = failed ? source : ""
            }
        }
    }

    Item { id: videoLayer; anchors.fill: parent }

    Rectangle {
        anchors.fill: parent
        visible: !Perf.reduced && color.a > 0
        color: C.alpha(backdrop.tint, backdrop.clear ? 0 : 0.1 * backdrop.tint.a)
        Behavior on color { ColorAnimation { duration: Perf.anim(600) } }
    }
    BakedVeil {
        id: veil
        anchors.fill: parent
        opacity: backdrop.clear ? 0 : 1
        Behavior on opacity { NumberAnimation { duration: 400 } }
    }
    Rectangle {
        anchors.fill: parent
        color: C.bg
        opacity: 0.82 * Math.round(50 * Math.max(0, Math.min(1, backdrop.scrolled / 520))) / 50
    }
}
