import QtQuick
import Tavlo.Ui

/// One `PrepRow`: waiting, at work, handed to the background, or done with its number.
Item {
    id: line

    required property int index
    required property string icon
    required property string label
    required property int count
    required property bool working
    required property bool inBackground

    readonly property bool done: count >= 0
    readonly property bool lit: done || working
    property real shownCount: Math.max(count, 0)

    height: Ui.px(60)

    Behavior on shownCount {
        NumberAnimation { duration: Perf.anim(1100); easing.type: Easing.OutCubic }
    }

    Rectangle { width: parent.width; height: 1; visible: line.index > 0; color: C.ink(0.06) }

    Row {
        anchors.verticalCenter: parent.verticalCenter
        spacing: 16

        Item {
            width: 24
            height: 24

            Spinner { id: spinner; anchors.centerIn: parent; visible: line.working || line.inBackground; size: 21 }
            Icon {
                anchors.centerIn: parent
                visible: !spinner.visible
                name: line.done ? "check" : "radio_button_unchecked"
                size: line.done ? 24 : 20
                color: line.done ? C.accent : C.ink(0.42)
            }
        }
        Icon { name: line.icon; size: 24; color: line.lit ? C.accent3 : C.ink(0.42) }
        TText {
            anchors.verticalCenter: parent.verticalCenter
            text: line.label
            size: 17
            weight: line.working ? 700 : 400
            color: line.lit ? C.text : C.ink(0.5)
        }
    }

    Digits {
        anchors { right: parent.right; verticalCenter: parent.verticalCenter }
        visible: line.done
        text: Math.round(line.shownCount)
        size: 17
        weight: 700
    }
    TText {
        anchors { right: parent.right; verticalCenter: parent.verticalCenter }
        visible: line.inBackground
        text: I18n.l("en fond", "in background")
        size: 14
        color: C.ink(0.5)
    }
}
