import QtQuick
import Tavlo.Live
import Tavlo.Ui

/// What an entry of the categories does, as a line of the column or as a chip.
TFocus {
    required property LiveTv tv
    required property string key
    required property string name
    required property bool isGroup
    required property bool isOfProvider

    readonly property bool selected: key === tv.channels.category

    label: name
    menuEnabled: isGroup || isOfProvider
    menuOnHeldOk: isGroup
    onTapped: tv.choose(key)
    onMenu: tv.showCategoryMenu(key)
    onActiveFocusChanged: if (activeFocus) tv.leaveChannels()
}
