import QtQuick
import Tavlo.Details
import Tavlo.Ui

/// The titles of the source that resemble the page's.
Rail {
    id: rail

    required property TitleRails rails

    title: I18n.l("Dans le même esprit", "More like this")
    rowHeight: 220 + Ui.px(20)
    model: rails.similar
    delegate: TitleTile {
        required property int index
        required item

        width: 148
        height: rail.rowHeight
        pictureHeight: 210
        onTapped: rail.rails.openSimilar(index)
    }
}
