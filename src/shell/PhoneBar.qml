import QtQuick
import Tavlo.Shell
import Tavlo.Ui

/// The sections along the bottom of a narrow window.
NavRegion {
    id: root

    height: 68
    enteredBy: FocusRegion.Down
    leftBy: FocusRegion.Up

    Rectangle {
        anchors.fill: parent
        color: C.surface
    }

    Row {
        Repeater {
            model: root.navigator.bar.entries

            SectionItem {
                id: item
                region: root
                width: root.width / root.navigator.bar.entries.count
                height: root.height
                framed: false

                Rectangle {
                    anchors.horizontalCenter: parent.horizontalCenter
                    y: 10
                    width: Math.min(56, parent.width - 6)
                    height: 30
                    radius: 15
                    color: C.alpha(C.accent, item.active ? 0.22 : 0)
                    border.width: item.highlighted ? 2 : 0
                    border.color: C.focus

                    Icon { anchors.centerIn: parent; name: item.pictogram; size: 22; color: item.iconColor }
                }
                TText {
                    y: 45
                    width: parent.width
                    horizontalAlignment: Text.AlignHCenter
                    text: item.title
                    size: 10
                    weight: 600
                    color: item.active ? C.text : C.muted
                }
            }
        }
    }
}
