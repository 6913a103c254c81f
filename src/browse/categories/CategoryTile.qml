import QtQuick
import Tavlo.Ui
import Tavlo.Browse

/// What an entry of `CategoryEntries` does, in the panel and in the menu.
TFocus {
    required property CategoryEntries categories
    required property int index
    required property string name
    required property int titles
    required property bool isCategory
    required property bool isOrganizer
    required property bool isCurrent

    label: name
    ownLook: true
    menuEnabled: isCategory
    menuOnHeldOk: false
    onTapped: categories.choose(index)
    onMenu: categories.showMenu(index)
}
