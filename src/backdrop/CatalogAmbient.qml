import QtQuick
import Tavlo.Backdrop
import Tavlo.Ui

/// The ground of the films and series sections: the focused title's backdrop, faint, and a glow of
/// its tint in the corner.
Item {
    id: ambient

    /// Of the backdrop; empty for none.
    property string url
    property color tint: "transparent"
    /// The section's: while the shell draws its picture, only the glow is drawn here.
    property ImmersiveFocus scope

    Loader {
        anchors.fill: parent
        active: ambient.url !== "" && !Responsive.isPhone && !ambient.scope?.drawnByShell

        sourceComponent: Item {
            HeldPicture { id: held; address: ambient.url; pictureWidth: 640 }
            CrossFade {
                anchors.fill: parent
                opacity: 0.32
                key: held.shown
                content: held.shown
                duration: Perf.anim(450)

                delegate: PictureView {
                    required property var content
                    anchors.fill: parent
                    source: content
                    pictureWidth: 640
                    alignment: Qt.point(0.5, 0)
                }
            }
            BakedVeil { anchors.fill: parent; catalog: true }
        }
    }

    Shade {
        property color light: C.alpha(ambient.tint, 0.1 * ambient.tint.a)

        anchors.fill: parent
        visible: !Perf.reduced && light.a > 0
        colors: [light, "transparent"]
        from: Qt.point(0.925, 0.15)
        reach: 1.4
        Behavior on light { ColorAnimation { duration: Perf.anim(900) } }
    }
}
