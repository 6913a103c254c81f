import QtQuick
import Tavlo.Onboarding
import Tavlo.Ui

/// How a source has played in the last 30 days. Give it a width.
Column {
    id: panel

    property alias sourceId: report.sourceId

    spacing: 10

    HealthReport { id: report }

    TText {
        width: parent.width
        text: report.telling ? report.figures
                             : I18n.l("Pas encore assez de lectures sur cet appareil pour juger cette source (il en faut 3).",
                                      "Not enough playbacks on this device yet to judge this source (3 needed).")
        size: 14
        lines: 0
        leading: 1.5
        color: report.telling ? C.text : C.muted
    }
    TText {
        width: parent.width
        visible: text !== ""
        text: report.trend
        size: 14
        lines: 0
        leading: 1.4
        color: report.improving ? C.success : C.warning
    }

    Item {
        width: parent.width
        height: 46 + 6 + today.height
        visible: report.telling

        Row {
            Repeater {
                model: report.bars

                Item {
                    id: day

                    required property var modelData
                    readonly property alias hovered: pointer.hovered

                    width: panel.width / 30
                    height: 46

                    Rectangle {
                        anchors { bottom: parent.bottom; horizontalCenter: parent.horizontalCenter }
                        width: parent.width - 3
                        height: day.modelData.height
                        radius: 2
                        color: day.modelData.color
                    }
                    HoverHandler { id: pointer }
                    Loader {
                        active: day.hovered
                        sourceComponent: Tooltip { target: day; text: day.modelData.tooltip }
                    }
                }
            }
        }
        TText {
            anchors.bottom: parent.bottom
            text: I18n.l("il y a 30 jours", "30 days ago")
            size: 12
            color: C.muted
        }
        TText {
            id: today
            anchors { bottom: parent.bottom; right: parent.right }
            text: I18n.l("aujourd’hui", "today")
            size: 12
            color: C.muted
        }
    }
}
