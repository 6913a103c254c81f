import QtQuick
import Tavlo.Ui

/// A screen of its own for all that stands behind a row. Its children lie below the title.
Page {
    id: page

    property alias title: heading.text
    default property alias content: body.data

    ScreenTitle { id: heading; x: 20; y: 20; onBack: page.goBack() }
    Item {
        id: body
        anchors.fill: parent
        anchors.topMargin: heading.y + heading.height + 8
    }
}
