import QtQuick
import Tavlo.Details
import Tavlo.Ui

/// The page of an actor, a director or a writer.
TitledPage {
    id: page

    property alias personId: person.personId
    property string name
    property string photo

    title: name
    backTakesFocus: true

    PersonPage { id: person }
    Spinner { anchors.centerIn: parent; visible: person.stage === PersonPage.Loading }
    EmptyState {
        anchors.centerIn: parent
        visible: person.stage === PersonPage.Unknown
        icon: "person"
        title: I18n.l("Fiche indisponible", "Details unavailable")
    }
    TGrid {
        id: grid

        anchors.fill: parent
        visible: person.stage >= PersonPage.Matching
        leftMargin: Responsive.pageInset
        rightMargin: Responsive.pageInset - 16
        bottomMargin: 20
        clearAfter: Ui.px(40) + 30
        cellWidth: cellWidthUpTo(166)
        cellHeight: Math.round((cellWidth - 16) * 1.5) + Ui.px(34) + 28
        // The header grows upwards, out of sight, when the best titles arrive.
        onOriginYChanged: if (!activeFocus && !moving) contentY = originY - topMargin
        model: person.titles
        header: PersonHeader { width: grid.rowWidth - 16; controller: person; photo: page.photo }
        delegate: TitleTile {
            required property int index
            required property string role
            required item

            width: grid.cellWidth - 16
            height: grid.cellHeight - 18
            caption: role
            onTapped: person.openTitle(index)
        }
    }
}
