import QtQuick
import Tavlo.Ui

/// Labelled columns of facts, which wrap. Each ends in a `gap`, the last one too.
Flow {
    id: block

    /// Each a "label" and a "value".
    property var columns: []
    readonly property real gap: 44

    visible: columns.length > 0

    Repeater {
        model: block.columns

        Column {
            id: column

            required property var modelData

            rightPadding: block.gap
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
            Item {
                width: Math.ceil(value.contentWidth) // of wrapped lines, the longest
                height: value.height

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
}
