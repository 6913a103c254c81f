import QtQuick
import Tavlo.Onboarding
import Tavlo.Ui

/// A title's page in a few shapes.
Item {
    id: mock

    MockTile { width: 0.26 * mock.width; height: 1.5 * width; pair: 2; radius: 8 }

    Column {
        x: 0.3 * mock.width
        spacing: 10

        MockBar { width: 0.36 * mock.width; height: 12; strength: 0.7 }
        Row {
            spacing: 5

            Chip { text: "4K"; tint: "#FFB020" }
            Chip { text: "VF"; tint: "#3FBF8A" }
            Chip { text: "2024"; tint: "#B6C0D4" }
        }
        Column {
            spacing: 6

            MockBar { width: 0.57 * mock.width }
            MockBar { width: 0.54 * mock.width }
            MockBar { width: 0.42 * mock.width }
        }
        Row {
            spacing: 8

            Rectangle {
                width: 0.14 * mock.width
                height: 24
                radius: 6

                Icon { anchors.centerIn: parent; name: "play_arrow-fill"; size: 18; color: "#10141C" }
            }
            MockBar { width: 0.12 * mock.width; height: 24; radius: 6 }
        }
    }
    Column {
        anchors.bottom: parent.bottom
        x: 0.3 * mock.width
        spacing: 8

        Episode { pair: 4; unit: mock.width }
        Episode { pair: 5; unit: mock.width }
    }

    component Chip: Rectangle {
        id: chip

        property alias text: word.text
        property color tint

        width: word.width + 12
        height: word.height + 4
        radius: 5
        color: C.alpha(tint, 0.25)
        border.color: tint

        TText { id: word; anchors.centerIn: parent; size: 9; weight: 700; color: chip.tint }
    }

    component Episode: Row {
        id: episode

        property alias pair: thumbnail.pair
        property real unit

        spacing: 8

        MockTile { id: thumbnail; width: 0.12 * episode.unit; height: 0.07 * episode.unit }
        Column {
            anchors.verticalCenter: parent.verticalCenter
            spacing: 5

            MockBar { width: 0.22 * episode.unit; strength: 0.54 }
            MockBar { width: 0.34 * episode.unit; height: 4 }
        }
    }
}
