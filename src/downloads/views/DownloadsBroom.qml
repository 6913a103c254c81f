import QtQuick
import Tavlo.Downloads
import Tavlo.Ui

/// Deletes the finished downloads of a view. It is there only while there are any.
IconButton {
    required property DownloadsView view

    visible: view.visible && view.hasFinished
    style: IconButton.Square
    icon: "cleaning_services"
    label: I18n.l("Supprimer les téléchargements terminés", "Delete finished downloads")
    onTapped: view.clearFinished()
}
