pragma ComponentBehavior: Bound

import QtQuick
import Tavlo.Player
import Tavlo.Ui

/// The elapsed time, the bar and the length. Left and Right seek; OK pauses and plays.
FocusTile {
    id: tile

    required property PlayerSession session

    readonly property real _played: session.seeking.fraction * bar.width
    readonly property color _focusColor: Ui.strongFocus ? Ui.focusColor : C.accent

    height: 22
    label: I18n.l("Position de lecture", "Playback position")

    Accessible.role: Accessible.Slider
    Accessible.name: label
    onTapped: session.playback.togglePlay()
    Keys.onLeftPressed: event => session.seeking.seek(-session.seeking.step, event.isAutoRepeat)
    Keys.onRightPressed: event => session.seeking.seek(session.seeking.step, event.isAutoRepeat)

    Digits {
        id: elapsed
        anchors.verticalCenter: parent.verticalCenter
        text: tile.session.seeking.elapsed
        size: 13
        color: C.alpha("white", 0.7)
    }
    TText {
        id: whole
        anchors { right: parent.right; verticalCenter: parent.verticalCenter }
        text: tile.session.seeking.durationLabel
        size: 13
        color: elapsed.color
    }

    Rectangle {
        id: bar
        anchors { left: elapsed.right; right: whole.left; margins: 12 }
        anchors.verticalCenter: parent.verticalCenter
        height: tile.highlighted ? 8 : 4
        radius: height / 2
        color: C.alpha("white", 0.24)
        border { width: !tile.highlighted ? 0 : Ui.strongFocus ? 2 : 1; color: tile._focusColor }

        Rectangle { width: tile._played; height: bar.height; radius: bar.radius; color: C.accent }

        Repeater {
            model: tile.session.skipping.markers.spans

            Rectangle {
                required property var modelData

                x: modelData.start * bar.width
                width: Math.max(2, (modelData.end - modelData.start) * bar.width)
                height: bar.height
                color: C.alpha("white", 0.38)
            }
        }
        Repeater {
            model: tile.session.skipping.markers.marks

            Rectangle {
                required property real modelData

                x: Math.max(0, Math.min(modelData * bar.width - 1, bar.width - 2))
                y: -3
                width: 2
                height: bar.height + 6
                color: C.alpha("white", 0.7)
            }
        }

        Rectangle {
            x: Math.max(0, Math.min(tile._played - 8, bar.width - 16))
            anchors.verticalCenter: parent.verticalCenter
            width: 16
            height: 16
            visible: tile.highlighted
            radius: 8
            color: tile._focusColor

            Glow { anchors.fill: parent; radius: 8; blur: 10; color: tile._focusColor }
        }

        DarkPlate {
            x: Math.max(-bar.x - 12, Math.min(tile._played - width / 2, tile.width - bar.x - width))
            y: bar.height / 2 - height - 16
            visible: tile.session.seeking.previewing
            sidePadding: 10
            topPadding: 5
            darkness: 0.72
            radius: 8

            Row {
                Digits { text: elapsed.text; size: 13; weight: 600; color: "white" }
                TText {
                    readonly property string chapter: tile.session.skipping.markers.nameAt(tile.session.seeking.fraction)

                    anchors.verticalCenter: parent.verticalCenter
                    width: Math.min(implicitWidth, 150)
                    visible: chapter !== ""
                    text: "  ·  " + chapter
                    size: 13
                    weight: 600
                    color: "white"
                }
            }
        }
    }

    // It covers the times too: a click there would otherwise count as OK.
    MouseArea {
        function seek(mouse, commit) {
            tile.session.seeking.seekToFraction((mouse.x - bar.x) / bar.width, commit)
        }

        anchors { fill: parent; topMargin: -8; bottomMargin: -8 }
        cursorShape: Qt.PointingHandCursor
        onPressedChanged: tile.session.controls.setHeld(pressed)
        onPressed: mouse => { if (mouse.x >= elapsed.width && mouse.x <= whole.x) seek(mouse, false) }
        onPositionChanged: mouse => { if (tile.session.seeking.previewing) seek(mouse, false) }
        onReleased: mouse => { if (tile.session.seeking.previewing) seek(mouse, true) }
        onCanceled: tile.session.seeking.abandon()
    }
}
