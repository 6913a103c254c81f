import QtQuick
import Tavlo.Ui

/// A large value over its caption.
Column {
    id: number

    /// A `Figure`.
    required property var modelData
    property real size: 40
    property color ink: C.text
    property color captionInk: C.muted

    TText { text: number.modelData.value; size: number.size; weight: 800; leading: 1.15; tracking: -0.5; color: number.ink }
    TText { text: number.modelData.caption; size: 15; color: number.captionInk }
}
