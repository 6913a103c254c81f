import QtQuick
import Tavlo.Ui

/// A pictogram, two lines of words, and its children, the buttons, at the right end; below the
/// words where there is little room. Give it a width.
Rectangle {
    id: card

    property string icon
    property alias title: heading.text
    property alias text: note.text
    property alias textColor: note.color
    default property alias buttons: row.data

    readonly property bool compact: width - row.width < Ui.px(340)

    implicitHeight: 28 + (compact ? words.height + 12 + row.height : Math.max(words.height, row.height))
    radius: 14
    color: C.card
    border.color: C.border

    Icon {
        x: 20
        anchors.verticalCenter: parent.verticalCenter
        visible: !card.compact
        name: card.icon
        size: 26
        color: C.accent3
    }
    Column {
        id: words
        x: card.compact ? 20 : 62
        y: card.compact ? 14 : (card.height - height) / 2
        width: (card.compact ? card.width : row.x) - x - 16
        spacing: 2

        TText { id: heading; width: parent.width; size: 16; weight: 700; lines: 2 }
        TText { id: note; width: parent.width; size: 13.5; lines: 0; color: C.muted }
    }
    Row {
        id: row
        x: card.compact ? 20 : card.width - width - 16
        y: card.compact ? card.height - height - 14 : (card.height - height) / 2
        spacing: 10
    }
}
