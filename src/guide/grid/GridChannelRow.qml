import QtQuick
import Tavlo.Artwork
import Tavlo.Ui

/// A channel's cell, and the ground of its programmes.
Item {
    id: lane

    required property int row
    required property string shownName
    required property string name
    required property string cover
    required property bool loading
    required property bool empty
    required property bool selected
    required property bool spare

    /// Where the time axis begins.
    property int column
    /// Of the line that marks the present, from there on.
    property int nowX: -1
    property bool lit

    signal clicked()

    visible: !spare

    Rectangle {
        anchors.bottom: parent.bottom
        width: parent.width
        height: 1
        color: C.alpha(C.border, 0.6)
    }
    Rectangle {
        x: lane.column - 1
        width: 1
        height: parent.height
        color: C.border
    }

    MouseArea {
        width: lane.column - 1
        height: parent.height
        onClicked: lane.clicked()

        Rectangle {
            anchors.fill: parent
            visible: lane.lit
            color: C.over(C.alpha(C.accent, 0.16), C.surface)
            border.width: Ui.strongFocus ? 4 : 3
            border.color: Ui.strongFocus ? Ui.focusColor : C.accent
        }
        TText {
            id: number
            x: 6
            width: Ui.px(30)
            anchors.verticalCenter: parent.verticalCenter
            horizontalAlignment: Text.AlignHCenter
            fontSizeMode: Text.HorizontalFit
            minimumPixelSize: 8
            text: lane.row + 1
            size: 12
            weight: 700
            color: C.muted
        }
        ChannelLogo {
            id: logo
            x: number.x + number.width + 2
            anchors.verticalCenter: parent.verticalCenter
            width: 42
            height: 30
            radius: 5
            textSize: 10
            name: lane.name
            cover: lane.cover
        }
        TText {
            x: logo.x + logo.width + 8
            width: parent.width - x - 8
            anchors.verticalCenter: parent.verticalCenter
            text: lane.shownName
            size: 12.5
            weight: 600
            lines: 2
            leading: 1.2
        }
    }

    Item {
        x: lane.column
        width: lane.width - x
        height: lane.height

        // The blocks lie over it, and draw their own pieces.
        NowLine {
            at: lane.nowX
            label: words
            labelWidth: words.width
        }
        TText {
            id: words
            x: 10
            anchors.verticalCenter: parent.verticalCenter
            visible: lane.empty
            text: I18n.l("Pas d'information", "No information")
            size: 12
            color: C.muted
        }
    }

    Loader {
        x: (lane.column + lane.width - width) / 2
        anchors.verticalCenter: parent.verticalCenter
        active: lane.loading
        sourceComponent: Spinner { size: 16; thickness: 2; color: C.muted }
    }
}
