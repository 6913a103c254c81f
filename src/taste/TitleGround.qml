import QtQuick
import Tavlo.Backdrop
import Tavlo.Ui

/// The colours of a title's cover, behind a whole screen.
Item {
    id: ground

    /// A `ShownTitle`.
    required property var shown

    anchors.fill: parent

    Wash { anchors.fill: parent; cover: ground.shown.item.cover; name: ground.shown.item.cardTitle }
    Rectangle { anchors.fill: parent; color: C.veil(0.62) }
}
