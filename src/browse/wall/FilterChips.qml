import QtQuick
import Tavlo.Ui
import Tavlo.Browse

/// The sort and the filters that hold for the wall; OK takes one away.
TList {
    id: chips

    required property Drill drill

    height: count > 0 ? Ui.px(44) : 0
    orientation: ListView.Horizontal
    spacing: 10
    model: drill.chips

    delegate: TFocus {
        id: chip

        required property int index
        required property string text

        width: caption.width + 52
        height: Ui.px(34)
        radius: height / 2
        label: text
        focusScale: 1.05
        ownLook: true
        onTapped: chips.drill.removeChip(index)

        Rectangle {
            anchors.fill: parent
            radius: chip.radius
            color: chip.highlighted ? C.over(C.alpha(C.accent, 0.35), C.card) : C.card
            border.width: chip.highlighted ? 2 : 1
            border.color: chip.highlighted ? C.accent : C.border
        }
        TText {
            id: caption
            x: 16
            anchors.verticalCenter: parent.verticalCenter
            text: chip.text
            size: 14
            weight: 600
            color: chip.highlighted ? C.focus : C.text
        }
        Icon {
            x: chip.width - width - 12
            anchors.verticalCenter: parent.verticalCenter
            name: "close"
            size: 16
            color: chip.highlighted ? C.focus : C.muted
        }
    }
}
