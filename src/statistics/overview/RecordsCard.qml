import QtQuick
import Tavlo.Statistics
import Tavlo.Ui

StatCard {
    property alias records: rows.model

    caption: I18n.l("Records", "Records")

    Column {
        id: list
        anchors.fill: parent

        Repeater {
            id: rows

            Item {
                id: row

                required property int index
                required property var modelData

                width: list.width
                height: list.height / Math.max(1, rows.count)

                Rectangle { visible: row.index > 0; width: row.width; height: 1; color: C.border }
                Icon { anchors.verticalCenter: parent.verticalCenter; name: row.modelData.icon; color: C.accent3 }
                TText { id: name; anchors.verticalCenter: parent.verticalCenter; x: 38; width: Ui.px(176); text: row.modelData.caption; size: 17; color: C.muted }
                TText {
                    anchors.verticalCenter: parent.verticalCenter
                    x: name.x + name.width + 8
                    width: row.width - x
                    text: row.modelData.value
                    size: 19
                    weight: 700
                }
            }
        }
    }
}
