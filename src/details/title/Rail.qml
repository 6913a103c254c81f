import QtQuick
import Tavlo.Details
import Tavlo.Ui

/// A heading and a row of tiles that runs off the edge of the page. An empty one isn't there.
FocusRegion {
    id: rail

    property alias title: head.text
    property alias model: list.model
    property alias delegate: list.delegate
    property real rowHeight
    /// Where heading and first tile begin.
    property real inset

    visible: list.model.count > 0
    implicitHeight: head.height + rowHeight

    SectionHead { id: head; x: rail.inset; width: rail.width - 2 * x + 8 }
    TList {
        id: list

        y: head.height
        width: rail.width
        height: rail.rowHeight
        orientation: ListView.Horizontal
        spacing: 14
        gutter: rail.inset
        clearAfter: rail.inset + 40
    }
}
