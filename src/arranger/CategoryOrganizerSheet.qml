import QtQuick
import Tavlo.Arranger
import Tavlo.Ui

/// The page "category_organizer": every category, to be shown or hidden, renamed and moved.
SheetPage {
    title: I18n.l("Organiser les catégories", "Organize categories")
    bodyHeight: list.contentHeight + list.topMargin + list.bottomMargin

    CategoryOrganizer { id: organizer }

    TList {
        id: list

        anchors.fill: parent
        leftMargin: 40
        rightMargin: 40
        topMargin: 16
        bottomMargin: 28
        spacing: 8
        fade: 32
        model: organizer.rows
        delegate: CategoryOrganizerRow {
            required heading
            required property bool isCategory

            width: list.rowWidth
            movable: isCategory
            renames: true
            onToggled: organizer.toggle(index)
            onRenamed: organizer.rename(index)
            onMoved: step => organizer.move(index, step)
        }
    }
}
