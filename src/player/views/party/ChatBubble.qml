import QtQuick
import Tavlo.Ui

/// One line of the chat: the viewer's own on the right, the others' on the left below their names.
Item {
    id: line

    required property string from
    required property string words
    required property bool isOwn

    height: bubble.height

    Rectangle {
        id: bubble
        x: line.isOwn ? line.width - width : 0
        width: Math.max(name.visible ? name.width : 0, said.width) + 24
        height: column.height + 16
        radius: 12
        color: line.isOwn ? C.alpha(C.accent, 0.26) : C.alpha("white", 0.1)

        Column {
            id: column
            x: 12
            y: 8

            TText {
                id: name
                width: Math.min(implicitWidth, 226)
                visible: !line.isOwn
                text: line.from
                size: 12
                weight: 700
                color: C.accent3
            }
            SaidText { id: said; text: line.words; weight: 500; lines: 12 }
        }
    }
}
