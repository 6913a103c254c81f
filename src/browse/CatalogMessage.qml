import QtQuick
import Tavlo.Ui
import Tavlo.Browse

/// What stands in a section's place while it has nothing to show: a skeleton, or why not.
Item {
    id: message

    required property CatalogBrowser browser
    /// The provider's list is on its way.
    property bool preparing: false

    Loader {
        anchors.fill: parent
        active: message.browser.view === CatalogBrowser.Loading
        sourceComponent: SkeletonCatalog {}
    }

    TText {
        anchors.centerIn: parent
        visible: message.browser.view === CatalogBrowser.NoSource
        text: I18n.l("Aucune source", "No source")
        color: C.muted
    }

    FailedState {
        anchors.centerIn: parent
        width: Math.min(Ui.px(560), parent.width - 48)
        visible: message.browser.view === CatalogBrowser.Failed
        title: message.browser.error
        onRetried: message.browser.retry()
    }

    Rectangle {
        anchors.horizontalCenter: parent.horizontalCenter
        y: parent.height - height - 96 // above a toast
        width: banner.width + 40
        height: banner.height + 24
        visible: message.preparing
        radius: 16
        color: C.surface
        border.color: C.border

        Row {
            id: banner
            anchors.centerIn: parent
            spacing: 12

            Spinner { anchors.verticalCenter: parent.verticalCenter; size: 18 }
            TText {
                width: Math.min(implicitWidth, message.width - 100)
                text: message.browser.ofSeries
                      ? I18n.l("Préparation des séries… elles arrivent dans un instant.",
                               "Preparing shows… they will be here in a moment.")
                      : I18n.l("Préparation des films… ils arrivent dans un instant.",
                               "Preparing movies… they will be here in a moment.")
                weight: 600
                lines: 2
            }
        }
    }
}
