import QtQuick
import Tavlo.Ui

/// Labelled columns of facts, which wrap. Each ends in a `gap`, the last one too.
Item {
    id: block

    /// Each a "label" and a "value".
    property var columns: []
    property alias topPadding: flow.topPadding
    readonly property real gap: 44

    z: -1 // its shadow reaches under its neighbours
    implicitHeight: flow.height
    visible: columns.length > 0

    TextShadow {
        y: flow.topPadding
        width: flow.childrenRect.width - block.gap
        height: flow.height - y - 18
    }

    Flow {
        id: flow
        width: block.width

        Repeater {
            model: block.columns

            Column {
                id: column

                required property var modelData

                rightPadding: block.gap
                bottomPadding: 18
                spacing: 5

                Fact {
                    text: column.modelData.label
                    font.capitalization: Font.AllUppercase
                    size: 10.5
                    weight: 700
                    tracking: 1.2
                    color: C.body
                }
                Item {
                    width: Math.ceil(value.contentWidth) // of wrapped lines, the longest
                    height: value.height

                    Fact {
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

    component Fact: TText {
        style: Perf.reduced ? Text.Outline : Text.Normal // there are no glows then
        styleColor: C.veil(0.6)
    }
}
