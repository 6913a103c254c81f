import QtQuick
import Tavlo.Backdrop
import Tavlo.Ui

/// Stands in for the picture of a title that has none: its name, on a colour of its own.
Shade {
    id: plate

    property string name
    property string icon: "movie"

    readonly property real _zoom: Math.max(0.7, Math.min(1.5, Math.min(width, height) / 134))
    // Chinese and the like may be broken anywhere.
    readonly property var _words: name.match(/[^\s\-–\u0e00-\uffff]+/g) ?? []

    colors: [Plate.top(name), Plate.bottom(name)]
    from: Qt.point(0.3, 0)
    to: Qt.point(0.7, 1)

    TextMetrics {
        id: longestWord
        font { family: Ui.family; pixelSize: 100; weight: 700 }
        text: plate._words.reduce((longest, word) => word.length > longest.length ? word : longest, "")
    }
    Column {
        id: column

        anchors.centerIn: parent
        width: parent.width - 20
        spacing: 8

        Icon {
            anchors.horizontalCenter: parent.horizontalCenter
            name: plate.icon
            size: Math.round(34 * plate._zoom)
            color: Plate.ink(plate.name)
        }
        CentredText {
            /// The size at which the longest word still fits into one line.
            readonly property real fitting: Math.floor(98 * column.width / Math.max(1, longestWord.advanceWidth))
                                            / Ui.textScale

            visible: plate.width >= 72
            /// Smaller, it couldn't be read from a sofa.
            readonly property bool breaks: fitting < 11 * plate._zoom

            text: breaks ? Plate.hyphenated(plate.name, font, width) : plate.name
            size: plate._zoom * (breaks ? 14 : Math.min(16, fitting / plate._zoom))
            weight: 700
            lines: plate.height > plate.width ? 4 : 2
            color: "#F2F0F6"
        }
    }
}
