import QtQuick
import Tavlo.Multiscreen
import Tavlo.Playback
import Tavlo.Ui

/// One place of the multiscreen: a plus, or a channel with its name and whether it has the sound.
TFocus {
    id: tile

    required property Multiscreen multiscreen
    required property int position
    required property rect place

    readonly property MultiscreenCell cell: multiscreen.cell(position)
    readonly property bool hasSound: position === multiscreen.audio
    readonly property bool _empty: cell.state === MultiscreenCell.Empty

    x: place.x
    y: place.y
    width: place.width
    height: place.height
    visible: position < multiscreen.capacity
    label: cell.title || I18n.l("Écran %1", "Screen %1").arg(position + 1)
    radius: 8
    menuEnabled: !_empty

    onTapped: multiscreen.choose(position)
    onMenu: multiscreen.showMenu(position)

    Rectangle { anchors.fill: parent; radius: 8; color: tile._empty ? C.card : "black" }
    Icon { anchors.centerIn: parent; visible: tile._empty; name: "add"; size: 36; color: C.muted }

    // Clear of the round corners, which a video doesn't follow, and of 16:9 like the tile.
    Loader {
        anchors { fill: parent; leftMargin: 2; rightMargin: 2; topMargin: 1; bottomMargin: 1 }
        active: tile.cell.engine !== null
        sourceComponent: PlaybackVideo { engine: tile.cell.engine }
    }
    Spinner { anchors.centerIn: parent; visible: tile.cell.state === MultiscreenCell.Opening }

    Column {
        anchors.centerIn: parent
        width: parent.width - 40
        visible: tile.cell.trouble !== ""
        spacing: 6

        Icon {
            anchors.horizontalCenter: parent.horizontalCenter
            visible: tile.height > 200
            name: tile.cell.state === MultiscreenCell.Failed ? "videocam_off" : "connected_tv"
            size: 34
            color: C.alpha("white", 0.55)
        }
        CentredText {
            text: tile.cell.trouble
            size: 14
            weight: 600
            lines: 3
            color: "white"
        }
        TText {
            anchors.horizontalCenter: parent.horizontalCenter
            text: tile.cell.state === MultiscreenCell.Unsure ? I18n.l("OK : essayer", "OK: try")
                                                             : I18n.l("OK : réessayer", "OK: try again")
            size: 12
            color: C.alpha("white", 0.6)
        }
    }

    Rectangle {
        anchors.fill: parent
        radius: 8
        color: "transparent"
        border { width: tile.hasSound ? 2 : 1; color: tile.hasSound ? C.accent : C.border }
    }
    Rectangle {
        anchors { right: parent.right; top: parent.top; margins: 6 }
        width: 32
        height: 32
        visible: tile.cell.engine !== null
        radius: 16
        color: tile.hasSound ? C.accent : C.alpha("black", 0.55)

        Icon {
            anchors.centerIn: parent
            name: tile.hasSound ? "volume_up-fill" : "volume_off-fill"
            size: 18
            color: tile.hasSound ? "#04161A" : "white"
        }
    }
    Rectangle {
        anchors { left: parent.left; bottom: parent.bottom; margins: 6 }
        width: caption.width + 18
        height: caption.height + 8
        visible: !tile._empty
        radius: 6
        color: C.alpha("black", 0.6)

        Row {
            id: caption
            anchors.centerIn: parent
            spacing: 5

            Icon {
                anchors.verticalCenter: parent.verticalCenter
                visible: !tile.hasSound
                name: "volume_off-fill"
                size: 13
                color: C.alpha("white", 0.7)
            }
            TText {
                width: Math.min(implicitWidth, tile.width - 52)
                text: tile.cell.title
                size: 12
                weight: 600
                color: "white"
            }
        }
    }
}
