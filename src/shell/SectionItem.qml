import QtQuick
import Tavlo.Shell

/// The item of one section in a bar; a delegate of `NavBar.entries`.
NavItem {
    id: item

    required property NavRegion region
    required property string name
    required property string title
    required property string pictogram
    required property bool opensMenu

    function _claimEntry() {
        if (active)
            region.entry = item
        else if (region.entry === item)
            region.entry = null
    }

    label: title
    active: region.navigator.active === name
    autofocus: active
    onTapped: region.navigator.choose(name)
    onActiveChanged: _claimEntry()
    Component.onCompleted: _claimEntry()
}
