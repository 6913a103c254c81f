import QtQuick
import Tavlo.Ui

/// A screen of the help: one column that the arrows scroll.
TitledPage {
    id: page

    /// Without any tile in the column, the arrows only scroll.
    property bool onlyText: false
    default property alias lines: column.data

    contentWidth: Math.min(1152, width - 2 * Responsive.pageInset)
    content: DpadScroll {
        anchors { fill: parent; leftMargin: Responsive.pageInset - 12 }
        autofocus: page.onlyText
        label: page.title
        view.fade: 32
        view.clearBefore: 48

        Column {
            id: column
            width: page.contentWidth
            bottomPadding: 32
            spacing: 14
        }
    }
}
