import QtQuick
import Tavlo.Player
import Tavlo.Ui

/// What is paused, and how much of it is left.
Shade {
    id: paused

    required property PlayerSession session

    component Line: Entrance { step: 80; rise: 14 }

    from: Qt.point(0, 0.5)
    to: Qt.point(1, 0.5)
    colors: [C.alpha("black", 0.86), C.alpha("black", 0.62), "transparent"]
    stops: [0, 0.42, 0.9]

    Column {
        id: column
        x: 72
        anchors.verticalCenter: parent.verticalCenter
        width: Math.min(560, paused.width - 2 * x)
        spacing: 14

        Line {
            index: 0

            Row {
                spacing: 8

                Icon {
                    anchors.verticalCenter: parent.verticalCenter
                    name: "pause-fill"
                    size: Ui.px(18)
                    color: C.accent
                }
                TText {
                    text: I18n.l("EN PAUSE", "PAUSED")
                    size: 14
                    weight: 800
                    tracking: 2.5
                    color: C.accent
                }
            }
        }
        Line {
            index: 1

            TText {
                width: column.width
                text: paused.session.info.title
                size: 36
                weight: 800
                leading: 1.1
                tracking: -0.5
                lines: 2
                color: "white"
            }
        }
        Line {
            index: 2
            visible: paused.session.info.summary !== ""

            TText {
                width: column.width
                text: paused.session.info.summary
                size: 17
                leading: 1.4
                lines: 2
                color: C.alpha("white", 0.82)
            }
        }
        Line {
            index: 3
            visible: paused.session.pause.timeLine !== ""

            TText { text: paused.session.pause.timeLine; size: 16; weight: 600; color: C.muted }
        }
    }
}
