import QtQuick
import Tavlo.Ui
import Tavlo.Settings

/// The palettes as swatches. The one in use has a mark; the focus is a ring around a swatch.
FocusRegion {
    id: row

    readonly property real cell: Math.max(46, Math.floor((width - 24) / choice.swatches.length))

    implicitHeight: swatches.height + 12

    PaletteChoice { id: choice }

    Flow {
        id: swatches
        x: 12
        y: 6
        width: row.width - 24

        Repeater {
            model: choice.swatches

            TFocus {
                id: swatch

                required property var modelData
                readonly property bool chosen: modelData.name === choice.current

                width: row.cell
                height: 54
                label: modelData.name
                radius: height / 2
                ownLook: true
                onTapped: choice.choose(modelData.name)

                Binding { target: row; property: "entry"; value: swatch; when: swatch.chosen; restoreMode: Binding.RestoreNone }

                Rectangle {
                    anchors.centerIn: parent
                    visible: swatch.highlighted && !Ui.strongFocus // then the tile has its own frame
                    width: 52
                    height: 52
                    radius: 26
                    color: "transparent"
                    border.width: 3
                    border.color: C.focus
                }
                Shade {
                    anchors.centerIn: parent
                    width: 38
                    height: 38
                    radius: 19
                    colors: swatch.modelData.colors
                    from: Qt.point(0.1, 0.1)
                    to: Qt.point(0.9, 0.9)
                }
                Icon { anchors.centerIn: parent; visible: swatch.chosen; name: "check"; size: 24; color: "white" }
            }
        }
    }
}
