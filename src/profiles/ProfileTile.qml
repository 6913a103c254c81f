import QtQuick
import Tavlo.Ui

/// A large rounded picture with a name below it. The children are the picture.
TFocus {
    id: tile

    property string name
    property bool locked: false
    property bool kids: false
    readonly property real pictureRadius: width * 0.26
    default property alias picture: frame.data

    label: name
    height: width + 30 + caption.height
    radius: pictureRadius
    ownLook: true
    ownFrame: true

    Item {
        width: tile.width
        height: width
        scale: tile.highlighted ? 1.1 : 1

        Behavior on scale { NumberAnimation { duration: Perf.anim(120); easing.type: Easing.OutQuad } }

        Rectangle {
            id: ring
            anchors.fill: parent
            anchors.margins: -7
            visible: tile.highlighted
            radius: tile.pictureRadius + 7
            color: "transparent"
            border.width: Ui.strongFocus ? 4 : 3
            border.color: Ui.strongFocus ? Ui.focusColor : C.accent

            Glow { anchors.fill: parent; radius: ring.radius; blur: 36; color: C.alpha(C.accent, 0.3) }
        }
        Item { id: frame; anchors.fill: parent }
    }

    Row {
        id: caption
        anchors.horizontalCenter: parent.horizontalCenter
        y: tile.width + 26
        spacing: 7

        TText {
            width: Math.min(implicitWidth, tile.width + 28 - (badge.visible ? badge.width + 7 : 0) - (tile.locked ? 25 : 0))
            text: tile.name
            size: 20
            weight: tile.highlighted ? 600 : 500
            color: tile.highlighted ? C.text : C.muted
        }
        Icon {
            anchors.verticalCenter: parent.verticalCenter
            visible: tile.locked
            name: "lock"
            size: 18
            color: tile.highlighted ? C.text : C.muted
        }
        Rectangle {
            id: badge
            anchors.verticalCenter: parent.verticalCenter
            visible: tile.kids
            width: badgeText.width + 18
            height: badgeText.height + 6
            radius: height / 2
            color: C.badge

            TText {
                id: badgeText
                anchors.centerIn: parent
                text: I18n.l("Enfant", "Kids")
                size: 12
                weight: 700
                color: C.accent3
            }
        }
    }
}
