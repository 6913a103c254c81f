import QtQuick
import Tavlo.Ui

/// A panel that rises from the bottom of the window. Its children fill the room below the title;
/// say in `bodyHeight` how much they would like.
Page {
    id: page

    property string title
    property string subtitle
    property bool closeButton: false
    property real panelWidth: page.width >= 1600 ? 720 : 640
    property real bodyHeight: 0
    default property alias content: body.data

    kind: Page.Sheet
    color: C.alpha("black", 0.54)
    opacity: coveredBySheet ? 0 : 1

    Behavior on opacity { NumberAnimation { duration: Perf.anim(160) } }

    MouseArea {
        anchors.fill: parent
        onClicked: page.goBack()
    }

    Item {
        anchors.horizontalCenter: parent.horizontalCenter
        y: page.height - height * page.presence
        width: Math.min(page.panelWidth, page.width)
        height: Math.min(body.y + page.bodyHeight, page.height * 0.86)

        Rectangle {
            anchors.fill: parent
            anchors.bottomMargin: -radius
            radius: 24
            color: C.surface
        }
        MouseArea { anchors.fill: parent }
        Rectangle {
            anchors.horizontalCenter: parent.horizontalCenter
            y: 10
            width: 36
            height: 4
            radius: 2
            color: C.ink(0.2)
        }

        Column {
            id: heading
            x: 40
            y: 28
            width: parent.width - (page.closeButton ? 128 : 80)
            spacing: 2

            TText {
                width: parent.width
                visible: text !== ""
                text: page.title
                size: 21
                weight: 700
            }
            TText {
                width: parent.width
                visible: text !== ""
                text: page.subtitle
                size: 14
                color: C.muted
                lines: 3
            }
        }

        Item {
            id: body
            y: heading.y + heading.height
            width: parent.width
            height: parent.height - y
        }

        IconButton {
            anchors.right: parent.right
            anchors.rightMargin: 28
            y: 18
            visible: page.closeButton
            focusable: false // the remote has BACK for that
            icon: "close"
            label: I18n.l("Fermer", "Close")
            onTapped: page.close()
        }
    }
}
