import QtQuick
import Tavlo.Backdrop
import Tavlo.Ui

/// The `backdrop` of a section that is full of cards: the focused title's picture, held back.
/// Its `ImmersiveFocus` says `hosted: false`.
Item {
    property alias scope: picture.scope

    AmbientGround { anchors.fill: parent; visible: !picture.covers }
    SubjectBackdrop {
        id: picture

        anchors.fill: parent

        Rectangle { anchors.fill: parent; color: C.veil(0.5) }
    }
}
