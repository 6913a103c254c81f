import QtQuick
import Tavlo.Ui

/// A person's photo, or their initials.
NetImage {
    id: portrait

    property string initials
    property real initialsSize: 26

    placeholder: Skeleton { radius: portrait.radius }
    fallback: Rectangle {
        radius: portrait.radius
        color: C.card

        TText {
            anchors.centerIn: parent
            text: portrait.initials
            size: portrait.initialsSize
            weight: 800
            color: C.muted
        }
    }
}
