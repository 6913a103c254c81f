import QtQuick
import Tavlo.Guide
import Tavlo.Ui

/// The page "catchup": what can be replayed of `channel`.
Page {
    id: page

    property alias channel: catchup.channel

    readonly property real _margin: Math.max(Responsive.pageInset, (width - 1400) / 2)

    Catchup { id: catchup }
    AmbientGround {}

    Item {
        id: header
        x: page._margin - 12
        y: 66 - height / 2
        width: page.width - page._margin - x
        height: Ui.px(64)

        IconButton {
            id: back
            anchors.verticalCenter: parent.verticalCenter
            icon: "arrow_back"
            label: I18n.l("Retour", "Back")
            autofocus: true
            onTapped: page.goBack()
        }
        Icon {
            id: mark
            x: back.width + 16
            anchors.verticalCenter: parent.verticalCenter
            name: "history"
            size: 32
            color: C.accent
        }
        Column {
            x: mark.x + mark.width + 14
            width: period.x - x - 24
            anchors.verticalCenter: parent.verticalCenter

            TText {
                text: I18n.l("REPLAY", "CATCH-UP")
                size: 13
                weight: 800
                tracking: 1.5
                color: C.accent3
            }
            TText {
                width: parent.width
                text: catchup.channelName
                size: 26
                weight: 700
                tracking: -0.2
            }
        }
        TText {
            id: period
            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
            text: catchup.period
            size: 16
            color: C.muted
        }
    }

    TList {
        id: list
        anchors { fill: parent; topMargin: header.y + header.height }
        leftMargin: page._margin
        rightMargin: page._margin
        bottomMargin: 32
        clearBefore: Ui.px(52) // a day's heading comes into view with its first row
        fade: 48
        spacing: 8
        model: catchup.rows

        delegate: CatchupLine {
            required property int index

            width: list.rowWidth
            onChosen: catchup.play(index)
        }
        footer: Item {
            width: list.rowWidth
            height: catchup.searching && list.count > 0 ? 56 : 0

            Spinner {
                anchors.centerIn: parent
                visible: parent.height > 0
                size: 22
            }
        }
    }

    Spinner {
        anchors.centerIn: parent
        visible: catchup.searching && list.count === 0
    }
    EmptyState {
        anchors.centerIn: parent
        visible: !catchup.searching && list.count === 0
        icon: "history"
        title: I18n.l("Aucun programme disponible en replay pour cette chaîne.",
                      "No catch-up programs available for this channel.")
    }
}
