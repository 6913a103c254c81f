import QtQuick
import Tavlo.Ui
import Tavlo.Browse

/// The page "row_organizer". A row moves by its arrows, or by its handle under the mouse.
SheetPage {
    id: page

    title: I18n.l("Organiser les rangées", "Organize rows")
    bodyHeight: list.contentHeight + list.topMargin + list.bottomMargin

    TButton {
        x: parent.width - width - 40
        y: -height + 6
        text: I18n.l("Terminé", "Done")
        color: C.accent
        verticalPadding: 8
        onTapped: {
            organizer.save()
            page.close()
        }
    }

    TList {
        id: list
        anchors.fill: parent
        anchors.topMargin: 10
        leftMargin: 40
        rightMargin: 40
        bottomMargin: 28
        spacing: 8
        model: organizer.rows

        delegate: Item {
            id: row

            required property int index
            required property string name
            required property bool shown

            width: list.rowWidth
            height: Ui.px(44)

            MouseArea {
                id: handle
                width: 32
                height: row.height
                cursorShape: Qt.SizeVerCursor
                preventStealing: true
                onPositionChanged: mouse => {
                    const steps = Math.floor(mouse.y / (row.height + list.spacing))
                    if (steps !== 0) {
                        organizer.move(row.index, row.index + steps)
                        list.forceLayout()
                    }
                }

                Icon { anchors.verticalCenter: parent.verticalCenter; name: "drag_indicator"; color: C.muted }
            }

            TFocus {
                id: main
                x: handle.width
                width: arrows.x - x - 8
                height: row.height
                label: row.name
                radius: 12
                autofocus: row.index === 0
                onTapped: organizer.toggle(row.index)

                Rectangle {
                    anchors.fill: parent
                    radius: main.radius
                    color: main.highlighted ? C.over(C.alpha(C.accent, 0.16), C.surface) : C.card
                    border.color: C.border
                }
                TText {
                    x: 16
                    width: eye.x - x - 12
                    anchors.verticalCenter: parent.verticalCenter
                    text: row.name
                    size: 16
                    weight: 600
                    color: row.shown ? C.text : C.muted
                }
                Icon {
                    id: eye
                    x: main.width - width - 14
                    anchors.verticalCenter: parent.verticalCenter
                    name: row.shown ? "visibility" : "visibility_off"
                    size: 20
                    color: row.shown ? C.accent : C.muted
                }
            }

            Row {
                id: arrows
                anchors.right: parent.right
                anchors.verticalCenter: parent.verticalCenter
                spacing: 8

                IconButton {
                    style: IconButton.Square
                    icon: "arrow_upward"
                    label: I18n.l("Monter", "Move up")
                    possible: row.index > 0
                    allowRepeat: true
                    onTapped: organizer.move(row.index, row.index - 1)
                }
                IconButton {
                    style: IconButton.Square
                    icon: "arrow_downward"
                    label: I18n.l("Descendre", "Move down")
                    possible: row.index < list.count - 1
                    allowRepeat: true
                    onTapped: organizer.move(row.index, row.index + 1)
                }
            }
        }
    }

    RowOrganizer { id: organizer }
}
