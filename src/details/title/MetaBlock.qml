import QtQuick
import Tavlo.Ui

/// Labelled columns of facts, which wrap.
Flow {
    id: block

    /// Each a "label" and a "value".
    property var columns: []

    visible: columns.length > 0

    Repeater {
        model: block.columns

        Column {
            id: column

            required property var modelData

            rightPadding: 44
            bottomPadding: 18
            spacing: 5

            TText {
                text: column.modelData.label
                font.capitalization: Font.AllUppercase
                size: 10.5
                weight: 700
                tracking: 1.2
                color: C.muted
            }
            TText {
                id: value

                width: Math.min(Math.ceil(natural.advanceWidth) + 1, Ui.px(text.includes(",") ? 300 : 200))
                text: column.modelData.value
                size: 13.5
                leading: 1.35
                lines: 3

                TextMetrics { id: natural; font: value.font; text: value.text }
            }
        }
    }
}
