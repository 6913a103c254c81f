import QtQuick
import Tavlo.Ui
import Tavlo.Browse

/// The page "all_sagas": every saga of a `CatalogRow`.
TitledPage {
    property alias row: all.row

    title: all.title

    TGrid {
        id: grid
        anchors.fill: parent
        leftMargin: Responsive.pageInset
        rightMargin: Responsive.pageInset - 14
        cellWidth: Math.max(15, cellWidthUpTo(354))
        cellHeight: Math.round((cellWidth - 14) * 9 / 16) + 14
        model: all.sagas

        delegate: SagaTile {
            width: grid.cellWidth - 14
            height: grid.cellHeight - 14
            autofocus: index === 0
            onTapped: all.openSaga(index)
        }
    }

    RowModels { id: all; whole: true }
}
