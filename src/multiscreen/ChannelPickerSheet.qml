pragma ComponentBehavior: Bound

import QtQuick
import Tavlo.Artwork
import Tavlo.Multiscreen
import Tavlo.Ui

/// Chooses the channel of a cell: categories at the left, a search and the channels at the right.
SheetPage {
    id: sheet

    title: I18n.l("Choisir une chaîne", "Choose a channel")
    closeButton: true
    panelWidth: 860
    bodyHeight: height

    ChannelPicker {
        id: picker
        onArrived: {
            if (picker.channels.count === 0 || search.editing)
                return
            channels.currentIndex = 0
            channels.positionViewAtBeginning()
            FocusNav.give(channels)
        }
    }

    FocusRegion {
        id: shelf
        x: 16
        y: 8
        width: Responsive.isPhone ? 142 : Ui.px(260)
        height: parent.height - y
        // Down at the end of the one list never leads into the other.
        enteredBy: FocusRegion.Left
        leftBy: FocusRegion.Up | FocusRegion.Right

        TList {
            id: categories
            anchors.fill: parent
            model: picker.categories
            spacing: 2
            delegate: ListRow {
                required property string key
                required property string name

                width: categories.rowWidth
                implicitHeight: Ui.px(name.length > 20 ? 60 : 44)
                text: name
                selected: key === picker.selected
                onTapped: picker.select(key)
            }
        }
    }
    Rectangle {
        id: divider
        x: shelf.x + shelf.width
        y: 20
        width: 1
        height: parent.height - y
        color: C.border
    }

    TvInput {
        id: search
        anchors { left: divider.right; right: parent.right; leftMargin: 16; rightMargin: 32 }
        y: 20
        hint: I18n.l("Rechercher une chaîne…", "Search for a channel…")
        value: picker.query
        onEdited: text => picker.query = text
    }
    TList {
        id: channels
        anchors { left: search.left; right: search.right; leftMargin: -gutter; rightMargin: -gutter }
        anchors { top: search.bottom; bottom: parent.bottom; topMargin: 4 }
        model: picker.channels
        spacing: 2
        delegate: TFocus {
            id: row

            required property string key
            required property string name
            required property string providerName
            required property string cover

            width: channels.rowWidth
            height: Ui.px(50)
            radius: 8
            label: name
            onTapped: picker.choose(key)

            Rectangle { anchors.fill: parent; visible: row.highlighted; radius: 8; color: C.card }
            ChannelLogo {
                x: 10
                anchors.verticalCenter: parent.verticalCenter
                width: 48
                height: 34
                name: row.providerName
                cover: row.cover
                pictureWidth: 96
                textSize: 11
                radius: 6
            }
            TText {
                x: 70
                anchors.verticalCenter: parent.verticalCenter
                width: parent.width - x - 12
                text: row.name
                size: 16
                weight: row.highlighted ? 600 : 500
            }
        }
    }
    Spinner { anchors.centerIn: channels; visible: picker.loading }
    TText {
        anchors.centerIn: channels
        width: channels.rowWidth
        horizontalAlignment: Text.AlignHCenter
        text: picker.emptyText
        lines: 0
        color: C.muted
    }
}
