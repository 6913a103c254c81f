import QtQuick
import Tavlo.Ui

/// The message of an empty list. Centre it in the list's place; its children, usually one button,
/// stand below the texts.
Column {
    id: empty

    default property alias actions: below.data
    property alias icon: pictogram.name
    property alias title: heading.text
    property alias subtitle: explanation.text
    property alias titleColor: heading.color

    width: Ui.px(420)

    Item {
        width: parent.width
        height: 108 + 22

        Sway { id: drift; duration: 3000 }

        Rectangle {
            anchors.horizontalCenter: parent.horizontalCenter
            y: -6 * drift.value
            width: 108
            height: 108
            radius: 54
            color: C.alpha(C.accent, 0.08)
            border.color: C.alpha(C.accent, 0.22)

            Glow { anchors.fill: parent; radius: 54; blur: 40; color: C.alpha(C.accent, 0.10) }
            Icon { id: pictogram; anchors.centerIn: parent; size: 46; color: C.accent3 }
        }
    }

    CentredText {
        id: heading

        size: 17
        weight: 800
    }

    TText {
        id: explanation

        anchors.horizontalCenter: parent.horizontalCenter
        visible: text !== ""
        width: Math.min(empty.width, Ui.px(340))
        topPadding: 8
        horizontalAlignment: Text.AlignHCenter
        size: 13.5
        leading: 1.4
        lines: 0
        color: C.muted
    }

    Row {
        id: below

        anchors.horizontalCenter: parent.horizontalCenter
        visible: children.length > 0
        topPadding: 24
        spacing: 12
    }
}
