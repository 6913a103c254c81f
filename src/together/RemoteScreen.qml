import QtQuick
import Tavlo.Together
import Tavlo.Ui

/// The page "party_remote": a pad and a text field that act on the other device.
TitledPage {
    id: page

    property PhoneRemote remote

    title: I18n.l("Télécommande", "Remote")

    CentredColumn {
        anchors { top: parent.top; bottom: parent.bottom; horizontalCenter: parent.horizontalCenter }
        columnWidth: Math.min(420, page.width - 32)
        spacing: 12

        Grid {
            anchors.horizontalCenter: parent.horizontalCenter
            columns: 3
            spacing: 12
            horizontalItemAlignment: Grid.AlignHCenter
            verticalItemAlignment: Grid.AlignVCenter

            Item { width: 1; height: 1 }
            PadKey { remote: page.remote; key: "up"; label: "▲"; turn: -90 }
            Item { width: 1; height: 1 }
            PadKey { remote: page.remote; key: "left"; label: "◀"; turn: 180 }
            PadKey { width: 88; remote: page.remote; key: "ok"; text: "OK"; autofocus: true }
            PadKey { remote: page.remote; key: "right"; label: "▶" }
            Item { width: 1; height: 1 }
            PadKey { remote: page.remote; key: "down"; label: "▼"; turn: 90 }
        }
        Item { width: 1; height: 1 }
        PadKey {
            anchors.horizontalCenter: parent.horizontalCenter
            remote: page.remote
            key: "back"
            label: "↩"
            symbol: "undo"
        }
        Item { width: 1; height: 12 }
        Row {
            width: parent.width
            spacing: 8

            TvInput {
                id: field
                width: parent.width - height - 8
                hint: I18n.l("Taper pour la TV (recherche…)", "Type for the TV (search…)")
                maxLength: 500
                onEdited: text => value = text
                onAccepted: page.remote.sendText(value)
            }
            IconButton {
                width: field.height
                height: field.height
                style: IconButton.Square
                icon: "send-fill"
                color: C.accent
                label: I18n.l("Envoyer", "Send")
                onTapped: page.remote.sendText(field.value)
            }
        }
        CentredText {
            text: I18n.l("Ouvre la Recherche sur la TV : ce que tu tapes ici remplit le champ là-bas.",
                         "Open Search on the TV: what you type here fills the field there.")
            size: 14
            color: C.muted
        }
    }
}
