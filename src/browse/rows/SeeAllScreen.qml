import QtQuick
import Tavlo.Ui
import Tavlo.Browse

/// The page "see_all": every card of a `CatalogRow`.
TitledPage {
    property alias row: all.row

    title: all.title

    PosterWall {
        anchors.fill: parent
        gutter: Responsive.pageInset - spacing / 2
        spacing: Responsive.isPhone ? 8 : 14
        autofocus: true
        model: all.cards
    }

    RowModels { id: all; whole: true }
}
