import QtQuick
import Tavlo.Details
import Tavlo.Ui

/// What a title is about, in pills.
Flow {
    id: pills

    property var keywords: []

    visible: keywords.length > 0
    topPadding: 22
    spacing: 8

    Repeater {
        model: pills.keywords

        FactChip {
            required property string modelData

            text: modelData
            ink: C.muted
            radius: height / 2
        }
    }
}
