import QtQuick
import Tavlo.Artwork
import Tavlo.Ui

/// The picture of a profile, or its initial on its colour; without a profile, a question mark.
NetImage {
    id: portrait

    // The profile's fields of these names.
    property string avatar
    property string name
    property string icon
    property string color

    property real size: 64

    implicitWidth: size
    implicitHeight: size
    radius: size / 2
    url: Avatars.picture(avatar)
    pictureWidth: size * 1.1 // still sharp when a focused tile enlarges it

    placeholder: Rectangle { radius: portrait.radius; color: C.card }

    fallback: Rectangle {
        id: ground

        readonly property bool nobody: portrait.name + portrait.icon + portrait.avatar === ""

        radius: portrait.radius
        color: nobody ? C.card : Avatars.ground(portrait.name, portrait.color)

        TText {
            anchors.centerIn: parent
            text: Avatars.letters(portrait.name, portrait.icon)
            size: portrait.size * 0.44 / Ui.textScale
            weight: 700
            color: ground.nobody ? C.muted : "white"
        }
    }
}
