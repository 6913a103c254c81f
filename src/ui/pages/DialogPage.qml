import QtQuick
import Tavlo.Ui

/// A card in the middle of the window: title, text, the children in a column, then the buttons.
Page {
    id: page

    property string title
    property string text
    property real cardWidth: 520
    /// The width that the children may take.
    readonly property real innerWidth: column.width
    default property alias content: body.data
    property alias buttons: buttonRow.data

    kind: Page.Dialog
    color: C.alpha("black", 0.6)

    // What is too long for the window scrolls when the arrows find no tile; the buttons stay.
    Keys.onUpPressed: event => event.accepted = FocusNav.move(page, event.key) || scroller.scroll(event.key)
    Keys.onDownPressed: event => event.accepted = FocusNav.move(page, event.key) || scroller.scroll(event.key)

    ScrollByKeys { id: scroller; view: scroll }

    MouseArea {
        anchors.fill: parent
        onClicked: page.goBack()
    }

    Rectangle {
        id: card
        anchors.centerIn: parent
        width: Math.min(Math.max(Ui.px(page.cardWidth), buttonRow.width + 56), page.width - 32)
        height: Math.min(column.height + 56 + scroll.anchors.bottomMargin, page.height - 32)
        radius: 16
        color: C.surface
        border.color: C.border
        opacity: page.presence
        scale: 0.96 + 0.04 * page.presence

        MouseArea { anchors.fill: parent }

        TScroll {
            id: scroll
            anchors.fill: parent
            anchors.bottomMargin: buttonRow.height > 0 ? buttonRow.height + 28 : 0
            gutter: 28
            fade: 28

            Column {
                id: column
                width: card.width - 56
                spacing: 12

                TText {
                    width: parent.width
                    visible: text !== ""
                    text: page.title
                    size: 22
                    weight: 700
                    lines: 3
                }
                TText {
                    width: parent.width
                    visible: text !== ""
                    text: page.text
                    size: 16
                    color: C.muted
                    lines: 0
                    leading: 1.4
                }
                Column {
                    id: body
                    width: parent.width
                    visible: children.length > 0
                    spacing: 12
                }
            }
        }

        ScrollThumb { view: scroll; endInset: 20; sideInset: 10 }

        Row {
            id: buttonRow
            anchors.right: parent.right
            anchors.bottom: parent.bottom
            anchors.margins: 28
            spacing: 12
        }
    }
}
