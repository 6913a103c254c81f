import QtQuick
import Tavlo.Ui

/// The page "sheet": shows a Sheet, and answers the code of the chosen row.
SheetPage {
    id: page

    property alias sheet: panel.content

    title: panel.title
    subtitle: panel.subtitle
    closeButton: panel.closeButton
    bodyHeight: list.contentHeight + list.topMargin + list.bottomMargin

    // With nothing to choose, the arrows scroll what there is to read.
    Keys.onPressed: event => event.accepted = !panel.choosable && scroller.scroll(event.key)
    Component.onCompleted: begin()

    function begin() {
        list.currentIndex = panel.startRow
        if (panel.choosable)
            FocusNav.give(list)
    }

    SheetPanel { id: panel; onBegunAnew: page.begin() }
    ScrollByKeys { id: scroller; view: list }

    TList {
        id: list
        anchors.fill: parent
        leftMargin: 20
        rightMargin: 20
        bottomMargin: 20
        fade: 32
        model: panel.rows

        delegate: ListRow {
            required property int index
            required property var model

            width: list.rowWidth
            icon: model.icon
            text: model.text
            subtitle: model.subtitle
            value: model.value
            marked: model.marked && !model.isSwitch
            opens: model.opens
            danger: model.danger
            info: model.info
            heading: model.heading
            trailing: model.isSwitch ? toggle : null
            Accessible.role: model.isSwitch ? Accessible.CheckBox : Accessible.Button
            Accessible.checked: model.marked
            onTapped: panel.choose(index)

            Component {
                id: toggle
                Toggle { checked: model.marked }
            }
        }
    }
}
