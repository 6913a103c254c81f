import QtQuick
import Tavlo.Ui
import Tavlo.Settings

/// The palettes as swatches, and a last one for a colour of one's own.
FocusRegion {
    id: row

    readonly property real cell: Math.max(46, Math.floor((width - 24) / (choice.swatches.length + 1)))

    implicitHeight: swatches.height + 12

    PaletteChoice { id: choice }

    Flow {
        id: swatches
        x: 12
        y: 6
        width: row.width - 24

        Repeater {
            model: choice.swatches

            Swatch {
                id: swatch

                required property var modelData

                width: row.cell
                label: modelData.name
                colors: modelData.colors
                chosen: modelData.name === choice.current
                onTapped: choice.choose(modelData.name)

                Binding { target: row; property: "entry"; value: swatch; when: swatch.chosen; restoreMode: Binding.RestoreNone }
            }
        }

        Swatch {
            id: own

            width: row.cell
            label: I18n.l("Couleur personnalisée", "Custom colour")
            chosen: choice.current === "custom"
            icon: chosen ? "check" : "add"
            colors: chosen ? [choice.accent, choice.accent] : ["#64748B", "#334155"]
            onTapped: Pages.show("accent_picker")

            Binding { target: row; property: "entry"; value: own; when: own.chosen; restoreMode: Binding.RestoreNone }
        }
    }
}
