import QtQuick
import Tavlo.Details
import Tavlo.Ui

/// The page of an actor, a director or a writer.
Page {
    id: page

    property alias personId: person.personId
    property string name
    property string photo

    readonly property real inset: width >= 640 ? 48 : 20

    PersonPage { id: person }
    IconButton {
        id: back

        x: page.inset
        y: 16
        style: IconButton.Square
        icon: "arrow_back"
        label: I18n.l("Retour", "Back")
        autofocus: true
        onTapped: page.goBack()
    }
    TText {
        anchors { left: back.right; right: parent.right; margins: 14; verticalCenter: back.verticalCenter }
        text: page.name
        size: 20
        weight: 800
    }
    Spinner { anchors.centerIn: parent; visible: person.stage === PersonPage.Loading }
    TText {
        anchors.centerIn: parent
        visible: person.stage === PersonPage.Unknown
        text: I18n.l("Fiche indisponible", "Details unavailable")
        color: C.muted
    }
    TGrid {
        id: grid

        anchors { fill: parent; topMargin: 68 }
        visible: person.stage >= PersonPage.Matching
        leftMargin: page.inset
        rightMargin: page.inset - 16
        bottomMargin: 20
        clearAfter: Ui.px(40) + 30
        cellWidth: Math.floor(rowWidth / Math.max(1, Math.ceil(rowWidth / 166)))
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
