import QtQuick
import Tavlo.Ui

/// A value between a minus and a plus button; a held OK goes on stepping.
Row {
    id: stepper

    property string name
    property string value

    signal stepped(int steps)

    TButton {
        style: TButton.Small
        icon: "remove"
        label: stepper.name + " −"
        allowRepeat: true
        onTapped: stepper.stepped(-1)
    }
    TText {
        anchors.verticalCenter: parent.verticalCenter
        width: Ui.px(76)
        horizontalAlignment: Text.AlignHCenter
        text: stepper.value
        size: 16
        weight: 700
    }
    TButton {
        style: TButton.Small
        icon: "add"
        label: stepper.name + " +"
        allowRepeat: true
        onTapped: stepper.stepped(1)
    }
}
