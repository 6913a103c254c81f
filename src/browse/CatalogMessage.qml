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

    Column {
        anchors.centerIn: parent
        width: Math.min(Ui.px(560), parent.width - 48)
        visible: message.browser.view === CatalogBrowser.Failed
        spacing: 20

        Icon { anchors.horizontalCenter: parent.horizontalCenter; name: "cloud_off"; size: 46; color: C.muted }
        TText {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            text: message.browser.error
            size: 17
            lines: 0
            leading: 1.4
            color: C.danger
        }
        TButton {
            anchors.horizontalCenter: parent.horizontalCenter
            text: I18n.l("Réessayer", "Retry")
            icon: "refresh"
            color: C.accent
            autofocus: true
            onTapped: message.browser.retry()
        }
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
