import QtQuick
import Tavlo.Ui
import Tavlo.Pins

/// Takes a PIN from the digit keys or, for a remote without them, from a pad on the screen.
Column {
    id: pad

    property alias question: entry.question

    signal accepted(string pin)

    width: Math.min(560, parent.width - 32)
    spacing: 8

    Keys.onPressed: event => {
        const digit = RemoteKeys.digitOf(event.key)
        event.accepted = digit >= 0 || event.key === Qt.Key_Backspace || event.key === Qt.Key_Delete
        if (!event.accepted || event.isAutoRepeat)
            return
        submit.take() // OK after the digit keys must not add the pad's digit
        if (digit >= 0)
            entry.type(digit)
        else
            entry.erase()
    }

    PinEntry {
        id: entry
        onAccepted: pin => pad.accepted(pin)
        onRefused: if (Motion.rich) shake.restart()
    }

    component Line: CentredText { lines: 1 }

    Icon { anchors.horizontalCenter: parent.horizontalCenter; name: "lock"; size: 36; color: C.accent3 }
    Line { text: entry.title; size: 30; weight: 700 }
    Line { text: entry.text; size: 16; color: C.muted; lines: 2 }

    Row {
        anchors.horizontalCenter: parent.horizontalCenter
        topPadding: 18
        spacing: 20
        transform: Translate { id: jolt }

        Repeater {
            model: entry.places

            Rectangle {
                required property int index

                width: 18
                height: 18
                radius: 9
                color: index < entry.typed ? C.accent : "transparent"
                border.width: 2
                border.color: entry.error ? C.danger : index < entry.typed ? C.accent : C.ink(0.35)
            }
        }

        SequentialAnimation {
            id: shake
            NumberAnimation { target: jolt; property: "x"; to: 14; duration: 50 }
            NumberAnimation { target: jolt; property: "x"; to: 0; duration: 400; easing.type: Easing.OutElastic }
        }
    }

    Line { height: Ui.px(28); verticalAlignment: Text.AlignVCenter; text: entry.error; size: 15; color: C.danger }

    component PadKey: TButton {
        implicitWidth: Ui.px(84)
        radius: 14
        textSize: 24
        allowRepeat: true // "1 1" is two digits, however quick; a held key is one
        onRepeated: {}
    }

    Grid {
        anchors.horizontalCenter: parent.horizontalCenter
        columns: 3
        spacing: 10

        Repeater {
            model: 9

            PadKey {
                required property int index

                text: index + 1
                autofocus: index === 4
                onTapped: entry.type(index + 1)
            }
        }
        PadKey { icon: "backspace"; label: I18n.l("Effacer", "Erase"); onTapped: entry.erase() }
        PadKey { text: "0"; onTapped: entry.type(0) }
        PadKey {
            id: submit
            icon: "check"
            label: I18n.l("Valider", "Confirm")
            color: C.accent
            onTapped: entry.submit()
        }
    }
}
