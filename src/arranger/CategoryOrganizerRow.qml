import QtQuick
import Tavlo.Ui

/// A line of an organiser. OK shows or hides, two arrows move it, and a pencil renames it.
Item {
    id: row

    required property int index
    required property string name
    required property bool shown
    required property bool canMoveUp
    required property bool canMoveDown
    /// Stands above the line.
    property string heading
    property bool movable: true
    property bool renames: false

    signal toggled()
    signal renamed()
    signal moved(int step)

    height: main.y + main.height

    TText {
        id: title
        visible: text !== ""
        topPadding: 16
        bottomPadding: 10
        text: row.heading
        size: 16
        weight: 700
    }

    TFocus {
        id: main

        y: row.heading !== "" ? title.height : 0
        width: row.movable ? buttons.x - 8 : row.width
        height: Ui.px(44)
        label: row.name
        radius: 12
        focusScale: 1.02
        autofocus: row.index === 0
        Accessible.role: Accessible.CheckBox
        Accessible.checked: row.shown
        onTapped: row.toggled()

        Rectangle {
            anchors.fill: parent
            radius: main.radius
            color: main.highlighted ? C.over(C.alpha(C.accent, 0.16), C.surface) : C.card
            border.color: C.border
        }
        Icon {
            x: 14
            anchors.verticalCenter: parent.verticalCenter
            name: row.shown ? "visibility" : "visibility_off"
            size: 20
            color: row.shown ? C.accent : C.muted
        }
        TText {
            x: 46
            width: (status.visible ? status.x : main.width) - x - 12
            anchors.verticalCenter: parent.verticalCenter
            text: row.name
            size: 16
            weight: 600
            color: row.shown ? C.text : C.muted
            font.strikeout: !row.shown
        }
        TText {
            id: status
            x: parent.width - width - 14
            anchors.verticalCenter: parent.verticalCenter
            visible: main.width >= 300 // the eye says the same
            text: row.shown ? I18n.l("Affichée", "Shown") : I18n.l("Masquée", "Hidden")
            size: 13
            weight: 700
            color: row.shown ? C.accent2 : C.muted
        }
    }

    Row {
        id: buttons

        anchors.right: parent.right
        anchors.verticalCenter: main.verticalCenter
        visible: row.movable
        spacing: 8

        IconButton {
            style: IconButton.Square
            visible: row.renames
            icon: "edit"
            label: I18n.l("Renommer", "Rename")
            onTapped: row.renamed()
        }
        IconButton {
            style: IconButton.Square
            icon: "arrow_upward"
            label: I18n.l("Monter", "Move up")
            possible: row.canMoveUp
            allowRepeat: true
            onTapped: row.moved(-1)
        }
        IconButton {
            style: IconButton.Square
            icon: "arrow_downward"
            label: I18n.l("Descendre", "Move down")
            possible: row.canMoveDown
            allowRepeat: true
            onTapped: row.moved(1)
        }
    }
}
