import QtQuick
import Tavlo.Arranger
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
        leftMargin: 72
        rightMargin: 40
        bottomMargin: 28
        spacing: 8
        model: organizer.rows

        delegate: CategoryOrganizerRow {
            id: row
            width: list.rowWidth
            canMoveUp: index > 0
            canMoveDown: index < list.count - 1
            onToggled: organizer.toggle(index)
            onMoved: step => organizer.move(index, index + step)

            MouseArea {
                x: -width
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
        }
    }

    RowOrganizer { id: organizer }
}
