import QtQuick
import Tavlo.Backdrop
import Tavlo.Live
import Tavlo.Ui

/// The live section: categories, preview panel, toolbar and channels.
Section {
    id: screen

    readonly property bool _phone: Responsive.isPhone
    // Not the items' own `visible`: that ends when a page covers them, and the list would move.
    readonly property bool _showsColumn: !_phone && !tv.browsingChannels
    readonly property bool _showsPanel: Responsive.roomyPreview && tv.view !== LiveTv.Guide
                                        && (tv.channels.hasChannels || tv.channels.loading)
    readonly property int _margin: _phone ? 12 : classic || width < 1000 ? 24
                                 : width < 1600 ? (_showsColumn ? 24 : 48)
                                 : _showsColumn ? 48 : 96

    function _categoryEntry(key) {
        return _phone ? chips.pointAt(key) : column.pointAt(key)
    }

    backHandler: () => tv.returnToCategories()
    keyHandler: key => !toolbar.searching && tv.number.press(key)
    focusTarget: () => {
        if (tv.browsingChannels)
            return area.target ?? toolbar.backButton
        return tv.channels.loading ? null : _categoryEntry(tv.channels.category)
    }
    backdrop: DimmedBackdrop { scope: immersive }

    FocusHandoff { id: handoff }
    ImmersiveFocus { id: immersive; hosted: false }
    Connections {
        target: tv.focused
        function onFilmOn(film) { immersive.report(film) }
        function onNoFilmOn() { immersive.clear() }
    }

    CategoryColumn {
        id: column
        height: parent.height
        visible: screen._showsColumn
        live: tv
    }
    CategoryChips {
        id: chips
        width: parent.width
        visible: screen._phone
        live: tv
    }

    FocusRegion {
        id: main

        x: (screen._showsColumn ? column.width : 0) + screen._margin
        y: (screen._phone ? chips.height : 0) + (screen.height < 900 ? 14 : 20)
        width: screen.width - x - screen._margin
        height: screen.height - y
        entry: screen._showsColumn ? area.target : null
        // From the top to the shell's bar, and from the end of a short list nowhere: never to a
        // category that happens to lie higher or lower.
        leftBy: screen._showsColumn ? FocusRegion.Left : FocusRegion.Any

        PreviewPanel {
            id: panel
            width: parent.width
            visible: screen._showsPanel
            channel: tv.focused
            preview: tv.preview
        }
        ChannelToolbar {
            id: toolbar
            y: screen._showsPanel ? panel.height + (screen.height < 900 ? 14 : 16) : 0
            width: parent.width
            live: tv
        }
        ChannelArea {
            id: area

            y: toolbar.y + toolbar.height + (screen.height < 900 ? 16 : 20)
            width: parent.width
            height: parent.height - y
            live: tv
            compact: screen.height < 900

            // From anywhere in a long list to the toolbar and the panel, with the channel kept.
            leftBy: tv.browsingChannels ? FocusRegion.Up : FocusRegion.Any
            Keys.onLeftPressed: event => {
                event.accepted = tv.browsingChannels
                if (event.accepted && !FocusNav.move(area, event.key))
                    toolbar.backButton.take()
            }
        }
    }

    Rectangle {
        anchors { top: parent.top; right: parent.right; topMargin: 16; rightMargin: 20 }
        width: digits.width + 36
        height: digits.height + 16
        visible: digits.text !== ""
        radius: 12
        color: C.alpha("black", 0.8)
        border { width: 2; color: C.accent }

        TText {
            id: digits
            anchors.centerIn: parent
            text: tv.number.digits
            size: 26
            weight: 900
            tracking: 2
            color: "white"
        }
    }

    // Last, so that it outlives the rows, which would otherwise read from nothing as they go.
    LiveTv {
        id: tv

        active: screen.active
        onCategoryFocusWanted: key => {
            handoff.request(() => screen._categoryEntry(key),
                            () => tv.canHandoff() && !tv.browsingChannels)
        }
        onChannelFocusWanted: row => handoff.request(() => area.pointAt(row), () => tv.canHandoff())
    }
}
