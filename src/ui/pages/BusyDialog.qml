import QtQuick
import Tavlo.Ui

/// The page "busy": a spinner over everything.
Page {
    id: page

    property string label
    readonly property color _ink: C.isLight ? C.muted : C.alpha("white", 0.7)

    kind: Page.Dialog
    color: C.alpha(C.isLight ? C.bg : "black", 0.87)

    MouseArea {
        anchors.fill: parent
        onClicked: page.goBack()
    }

    Column {
        anchors.centerIn: parent
        spacing: 14
        opacity: page.presence

        Spinner {
            anchors.horizontalCenter: parent.horizontalCenter
            size: 40
            color: page._ink
        }
        TText {
            width: Math.min(480, page.width - 32)
            visible: text !== ""
            text: page.label
            size: 13
            lines: 0
            color: page._ink
            horizontalAlignment: Text.AlignHCenter
        }
    }
}
