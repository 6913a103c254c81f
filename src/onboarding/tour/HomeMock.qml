pragma ComponentBehavior: Bound

import QtQuick
import Tavlo.Onboarding
import Tavlo.Ui

/// The home screen in a few shapes.
Item {
    id: mock

    MockBar { width: 0.08 * mock.width; height: 8; color: C.accent }
    Row {
        anchors { right: parent.right; rightMargin: spacing }
        y: 1
        spacing: 0.015 * mock.width

        Repeater { model: 4; MockBar { width: 0.07 * mock.width } }
    }
    MockTile {
        anchors { top: parent.top; topMargin: 8 + 0.05 * mock.height; bottom: rowTitle.top; bottomMargin: 0.05 * mock.height }
        width: mock.width
        radius: 8
    }
    MockBar { id: rowTitle; y: 0.45 * mock.height - height; width: 0.18 * mock.width; strength: 0.54 }
    Grid {
        id: tiles
        y: 0.48 * mock.height
        columns: 6
        columnSpacing: 0.015 * mock.width
        rowSpacing: 0.04 * mock.height

        Repeater {
            model: 12

            MockTile {
                id: tile

                required property int index

                width: (mock.width - 5 * tiles.columnSpacing) / 6
                height: 0.24 * mock.height
                pair: index < 6 ? index + 1 : index - 3

                MockBar {
                    anchors.bottom: parent.bottom
                    visible: tile.index < 6
                    width: (0.3 + 0.1 * tile.index) * tile.width
                    height: 3
                    color: C.accent
                }
            }
        }
    }
}
