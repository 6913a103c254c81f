import QtQuick
import Tavlo.Ui

/// The page "toast": a line at the bottom that goes by itself; answers true for its action.
Page {
    id: page

    property string text
    property string icon
    property string action
    property int duration: 4000

    kind: Page.Toast

    Countdown {
        interval: page.duration
        running: !button.highlighted
        onElapsed: page.close()
    }

    Rectangle {
        id: bar
        anchors.horizontalCenter: parent.horizontalCenter
        y: page.height - height - Math.max(36, (Pages.top as Page)?.roomBelowToast ?? 0)
           + 16 * (1 - page.presence)
        width: row.width + 20 + (button.visible ? 8 : 20)
        height: Math.max(52, row.height + 16)
        radius: 14
        color: C.badge
        border.color: C.ink(0.14)
        opacity: page.presence

        Glow {
            anchors.fill: parent
            radius: bar.radius
            blur: 24
            offsetY: 8
            color: C.alpha("black", C.isLight ? 0.16 : 0.5)
        }

        Row {
            id: row
            x: 20
            anchors.verticalCenter: parent.verticalCenter
            spacing: 14

            Loader {
                anchors.verticalCenter: parent.verticalCenter
                active: page.icon !== ""
                visible: active
                sourceComponent: Icon { name: page.icon; size: 20; color: C.accent3 }
            }
            TText {
                anchors.verticalCenter: parent.verticalCenter
                width: Math.min(implicitWidth, 720, page.width - 110 - (button.visible ? button.width : 0))
                text: page.text
                size: 16
                weight: 500
                lines: 3
            }
            TButton {
                id: button
                anchors.verticalCenter: parent.verticalCenter
                visible: text !== ""
                text: page.action
                color: C.accent
                verticalPadding: 8
                onTapped: page.close(true)
            }
        }
    }
}
