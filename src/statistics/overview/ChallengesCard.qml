import QtQuick
import Tavlo.Statistics
import Tavlo.Ui

StatCard {
    property alias challenges: rows.model

    caption: I18n.l("Défis du mois", "This month's challenges")

    Column {
        id: list
        anchors.fill: parent

        Repeater {
            id: rows

            Item {
                id: row

                required property var modelData
                readonly property bool done: modelData.isReached

                width: list.width
                height: list.height / 3

                Icon {
                    anchors.verticalCenter: parent.verticalCenter
                    name: row.done ? "check_circle-fill" : row.modelData.icon
                    size: 26
                    color: row.done ? C.accent : C.muted
                }
                Column {
                    anchors.verticalCenter: parent.verticalCenter
                    x: 40
                    width: row.width - x - Ui.px(50)
                    spacing: 7

                    TText { width: parent.width; text: row.modelData.title; size: 17; weight: 500 }
                    ProgressBar { width: parent.width; value: row.modelData.current / row.modelData.target; fill: row.done ? C.success : C.accent }
                }
                TText {
                    anchors.verticalCenter: parent.verticalCenter
                    anchors.right: parent.right
                    text: `${Math.min(row.modelData.current, row.modelData.target)}/${row.modelData.target}`
                    size: 17
                    weight: 700
                    color: row.done ? C.success : C.muted
                }
            }
        }
    }
}
