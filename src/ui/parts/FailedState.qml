import QtQuick
import Tavlo.Ui

/// Stands in the place of what couldn't be loaded: why not, and another try.
EmptyState {
    id: failed

    readonly property alias button: retry

    signal retried()

    icon: "cloud_off"
    titleColor: C.danger

    TButton {
        id: retry

        icon: "refresh"
        text: I18n.l("Réessayer", "Retry")
        color: C.accent
        autofocus: true
        onTapped: failed.retried()
    }
}
