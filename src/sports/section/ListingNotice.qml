import QtQuick
import Tavlo.Sports
import Tavlo.Ui

/// Stands in the place of a list that has no rows: the wait, the service's trouble, or `emptyText`.
Item {
    id: notice

    required property ListingState listing
    property string emptyText

    signal retry()
    signal changeKey()

    visible: listing.rows.count === 0

    Spinner { anchors.centerIn: parent; visible: notice.listing.loading }
    EmptyState {
        anchors.centerIn: parent
        width: Math.min(parent.width, Ui.px(560))
        visible: !notice.listing.loading
        icon: notice.listing.keyRefused ? "key" : notice.listing.trouble !== "" ? "cloud_off" : "sports_soccer"
        title: notice.listing.trouble || notice.emptyText

        TButton {
            visible: notice.listing.trouble !== ""
            text: notice.listing.keyRefused ? I18n.l("Changer de clé", "Change key") : I18n.l("Réessayer", "Retry")
            onTapped: notice.listing.keyRefused ? notice.changeKey() : notice.retry()
        }
    }
}
