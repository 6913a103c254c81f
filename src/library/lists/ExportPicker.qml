import QtQuick
import QtQuick.Dialogs
import Tavlo.Ui

/// The system's file picker, open from the start, for a CSV file.
FileDialog {
    /// Where exports are downloaded to.
    required property url place

    currentFolder: place
    title: I18n.l("Importer un CSV", "Import CSV")
    nameFilters: ["CSV (*.csv)"]
    Component.onCompleted: open()
}
