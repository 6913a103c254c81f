import QtQuick
import Tavlo.Ui

/// One programme of the grid.
Rectangle {
    id: block

    required property int row
    required property int order
    required property int position
    required property int length
    required property string time
    required property string title
    required property bool onAir
    required property bool ended
    required property bool replay
    required property bool reminder
    required property bool recorded
    required property bool selected
    required property bool spare

    /// How much of it lies left of the view. The labels stay in sight.
    property int hidden
    /// Of the line that marks the present, from the block's own left edge.
    property int nowX: -1
    property bool lit

    signal clicked()

    visible: !spare
    z: lit ? 1e6 : order
    radius: 7
    color: onAir ? C.over(C.alpha(C.accent, C.isLight ? 0.12 : 0.2), C.isLight ? C.surface : C.bg)
         : ended ? (C.isLight ? C.surface : C.bg) : C.card
    border.width: !lit ? 1 : Ui.strongFocus ? 4 : 2
    border.color: lit ? (Ui.strongFocus ? Ui.focusColor : C.accent3)
                : onAir ? C.alpha(C.accent, 0.8) : C.border

    Loader {
        anchors.fill: parent
        active: block.lit && !Perf.reduced
        sourceComponent: Glow { radius: block.radius; blur: 14; color: C.alpha(C.accent, 0.45) }
    }

    NowLine {
        at: block.nowX
        label: labels
        labelWidth: Math.max(times.width, words.contentWidth)
    }

    Column {
        id: labels
        x: block.hidden + 8
        width: block.width - x - 6
        anchors.verticalCenter: parent.verticalCenter
        visible: width >= 14
        spacing: 2

        Row {
            id: times
            opacity: width <= labels.width + 4 ? 1 : 0
            spacing: 4

            Rectangle {
                anchors.verticalCenter: parent.verticalCenter
                visible: block.onAir
                width: 6
                height: 6
                radius: 3
                color: C.accent
            }
            TText {
                text: block.time
                size: 11.5
                weight: 700
                color: block.onAir ? C.accent3 : block.ended ? C.muted : C.body
            }
            Loader {
                anchors.verticalCenter: parent.verticalCenter
                active: block.replay || block.reminder || block.recorded
                visible: active
                sourceComponent: Icon {
                    name: block.recorded ? "fiber_manual_record-fill"
                        : block.reminder ? "notifications_active-fill" : "history"
                    size: Ui.px(13)
                    color: block.recorded ? C.danger : block.reminder ? C.accent3 : C.muted
                }
            }
        }
        TText {
            id: words
            width: parent.width
            text: block.title
            size: 13
            weight: 600
            color: block.ended && !block.lit ? C.muted : C.text
        }
    }

    MouseArea {
        anchors.fill: parent
        onClicked: block.clicked()
    }
}
