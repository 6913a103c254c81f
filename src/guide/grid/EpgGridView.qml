import QtQuick
import Tavlo.Guide
import Tavlo.Ui

/// The guide grid. Give it the focus as a whole: it goes to the cursor.
FocusRegion {
    id: view

    required property EpgGrid grid

    readonly property int _column: Ui.px(190) + 1
    readonly property int _band: Ui.px(34) + 1
    readonly property size _seen: visible ? Qt.size(width - _column, height - _band) : Qt.size(0, 0)

    entry: body

    on_SeenChanged: if (grid) grid.viewSize = _seen
    Component.onCompleted: grid.viewSize = _seen
    Component.onDestruction: if (grid) grid.viewSize = Qt.size(0, 0)

    TText {
        anchors.centerIn: parent
        visible: !content.visible
        text: I18n.l("Aucune chaîne", "No channels")
        size: 17
        color: C.muted
    }

    Item {
        id: content
        anchors.fill: parent
        visible: view.grid.count > 0

        Rectangle {
            anchors.fill: parent
            radius: 14
            color: C.alpha(C.surface, 0.58)
        }

        GridHeader {
            id: header
            width: parent.width
            height: view._band
            grid: view.grid
            column: view._column
            onLeftDownwards: body.take()
        }

        FocusTile {
            id: body
            y: view._band
            width: parent.width
            height: parent.height - y
            label: view.grid.cursorLabel
            debugLabel: "guide-grid"
            Accessible.role: Accessible.Table
            Accessible.name: label

            onTapped: view.grid.activate()
            onMenu: {
                if (hovered) cells.aim()
                view.grid.requestMenu()
            }
            onAimed: cells.aim()
            Keys.onPressed: event => {
                event.accepted = view.grid.move(event.key)
                if (!event.accepted && event.key === Qt.Key_Up) {
                    header.take()
                    event.accepted = true
                }
            }

            GridBody {
                id: cells
                anchors.fill: parent
                grid: view.grid
                column: view._column
                showsCursor: body.activeFocus && !body.hovered
                showsPointer: body.hovered
                onClicked: (row, x) => {
                    view.grid.pointAt(row, x)
                    body.take()
                    view.grid.activate()
                }
            }
        }
    }
}
