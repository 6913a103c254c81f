import QtQuick
import Tavlo.Ui

/// A picture from the web, or from "qrc:/assets". It fades in when it had to be waited for.
/// The aliased properties are told at `PictureView`.
Item {
    id: image

    property alias url: picture.source
    property alias pictureWidth: picture.pictureWidth
    property alias blur: picture.blur
    property alias whole: picture.whole
    property alias alignment: picture.alignment
    property alias radius: picture.radius
    readonly property alias loading: picture.loading
    readonly property alias ready: picture.ready
    readonly property alias failed: picture.failed

    /// Fills the item while the picture loads. Without one, a tiny blurred preview does.
    property Component placeholder
    /// Fills the item when there is no picture.
    property Component fallback

    signal loadFailed(string address, bool mayReturn)

    onUrlChanged: fade.complete()

    Loader {
        anchors.fill: parent
        // It leaves late, so that the ground never shines through the two of them.
        opacity: picture.ready ? 1 - Math.pow(picture.opacity, 4) : 1
        sourceComponent: picture.failed ? image.fallback
                       : picture.loading || fade.running ? image.placeholder ?? preview : null
    }

    PictureView {
        id: picture

        anchors.fill: parent
        onArrived: if (!Perf.reduced) fade.restart()
        onLoadFailed: (address, mayReturn) => image.loadFailed(address, mayReturn)
    }

    NumberAnimation {
        id: fade

        target: picture
        property: "opacity"
        from: 0
        to: 1
        duration: image.placeholder ? 150 : 260
    }

    Component {
        id: preview

        PictureView {
            preview: true
            source: picture.source
            pictureWidth: picture.pictureWidth
            blur: picture.blur
            whole: picture.whole
            alignment: picture.alignment
            radius: picture.radius
        }
    }
}
