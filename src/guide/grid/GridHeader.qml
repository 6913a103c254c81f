import QtQuick
import Tavlo.Guide
import Tavlo.Ui

/// The grid's top band: the chips that jump in time, and the half hours.
Item {
    id: header

    required property EpgGrid grid
    /// Where the time axis begins.
    property int column

    /// The corner is too narrow for three chips, so it unfolds while one of them is highlighted.
    readonly property bool _unfolded: now.highlighted || tonight.highlighted || tomorrow.highlighted

    signal leftDownwards()

    function take() { FocusNav.give(chips.last) }

    Keys.onDownPressed: leftDownwards()

    component Chip: TFocus {
        id: chip

        width: words.width + 18
        height: words.height + 8
        // Half a chip would only be a riddle.
        opacity: header._unfolded || x + width < header.column - 16 ? 1 : 0
        radius: 8
        focusScale: 1.05
        ownLook: true

        Rectangle {
            anchors.fill: parent
            radius: chip.radius
            color: chip.highlighted ? C.over(C.alpha(C.accent, 0.25), C.surface) : C.card
            border.width: chip.highlighted ? 2 : 1
            border.color: chip.highlighted ? C.accent3 : C.border
        }
        TText {
            id: words
            anchors.centerIn: parent
            text: chip.label
            size: 11
            weight: 800
            color: chip.highlighted ? C.accent3 : C.text
        }
    }

    Item {
        anchors.fill: parent
        clip: true

        Rectangle {
            width: parent.width
            height: parent.height + radius
            radius: 14
            color: C.surface
        }
    }

    Item {
        id: axis
        x: header.column
        width: parent.width - x
        height: parent.height
        clip: true

        Repeater {
            model: header.grid.timeSlots

            TText {
                required property var model

                x: model.position - header.grid.scroll.x + 6
                y: Math.round((axis.height - height) / 2)
                visible: x >= 0 && x + width <= axis.width
                text: model.label
                size: 12
                weight: model.fullHour ? 700 : 500
                color: model.fullHour ? C.text : C.muted
            }
        }
    }

    Item {
        id: corner
        x: 6
        width: (header._unfolded ? chips.width + 42 : header.column) - x
        height: parent.height - 1
        clip: true

        Behavior on width { NumberAnimation { duration: Perf.anim(120); easing.type: Easing.OutQuad } }

        Rectangle {
            x: 8
            width: parent.width - x
            height: parent.height
            color: C.surface
        }
        Row {
            id: chips

            property FocusTile last: now

            x: 2
            anchors.verticalCenter: parent.verticalCenter
            spacing: 6

            Chip {
                id: now
                label: I18n.l("Mtn", "Now")
                onActiveFocusChanged: if (activeFocus) chips.last = now
                onTapped: header.grid.jump(EpgGrid.Now)
            }
            Chip {
                id: tonight
                label: I18n.l("Ce soir 21h", "Tonight 9pm")
                onActiveFocusChanged: if (activeFocus) chips.last = tonight
                onTapped: header.grid.jump(EpgGrid.Tonight)
            }
            Chip {
                id: tomorrow
                label: I18n.l("Demain soir", "Tomorrow night")
                onActiveFocusChanged: if (activeFocus) chips.last = tomorrow
                onTapped: header.grid.jump(EpgGrid.TomorrowNight)
            }
        }
        Shade {
            anchors.right: parent.right
            width: 32
            height: parent.height
            from: Qt.point(0, 0)
            to: Qt.point(1, 0)
            stops: [0, 0.85]
            colors: [C.alpha(C.surface, 0), C.surface]
        }
    }

    Rectangle {
        anchors.bottom: parent.bottom
        width: parent.width
        height: 1
        color: C.border
    }
}
