import QtQuick
import Tavlo.Ui

/// A dialog that lists keys and what they do; see KeyHelp for its `lines`.
DialogPage {
    id: page

    property var lines: []

    /// All of them fit a television; only larger texts have to scroll.
    readonly property real _lineHeight: Math.max(Ui.px(28), Math.min(Ui.px(33), Math.floor((height - 204) / lines.length)))

    cardWidth: 560

    Column {
        Repeater {
            model: page.lines

            Item {
                id: line

                required property var modelData
                readonly property bool isHeading: modelData.keys.length === 0

                width: page.innerWidth
                height: Math.max(page._lineHeight, meaning.height + 6)

                Row {
                    id: caps
                    anchors.verticalCenter: parent.verticalCenter
                    spacing: 6

                    Repeater {
                        model: line.modelData.keys
                        KeyCap { required property string modelData; key: modelData }
                    }
                }
                TText {
                    id: meaning
                    x: line.isHeading ? 0 : Math.max(caps.width + 12, Math.min(Ui.px(180), parent.width / 2))
                    width: parent.width - x
                    anchors.verticalCenter: parent.verticalCenter
                    anchors.verticalCenterOffset: line.isHeading ? 3 : 0
                    text: line.isHeading ? line.modelData.text.toUpperCase() : line.modelData.text
                    size: line.isHeading ? 12.5 : 16
                    weight: line.isHeading ? 700 : 400
                    tracking: line.isHeading ? 1 : 0
                    lines: 2
                    color: line.isHeading ? C.muted : C.text
                }
            }
        }
    }

    buttons: TButton {
        text: I18n.l("Fermer", "Close")
        color: C.accent
        onTapped: page.close()
    }
}
