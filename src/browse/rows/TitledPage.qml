import QtQuick
import Tavlo.Ui

/// A screen of its own for all that stands behind a row. Its children lie below the title.
Page {
    id: page

    property alias title: heading.text
    default property alias content: body.data

    IconButton {
        id: back
        x: 20
        y: 16
        focusable: false // the remote has BACK for that
        icon: "arrow_back"
        label: I18n.l("Retour", "Back")
        onTapped: page.goBack()
    }
    TText {
        id: heading
        x: back.x + back.width + 10
        width: page.width - x - 24
        anchors.verticalCenter: back.verticalCenter
        size: 24
        weight: 800
        tracking: -0.2
    }
    Item {
        id: body
        anchors.fill: parent
        anchors.topMargin: back.y + back.height + 8
    }
}
