import QtQuick
import Tavlo.Ui
import Tavlo.Profiles

/// The page "curfew": it stands in the shell's place while a child may not watch.
Page {
    id: page

    Curfew { id: curfew }

    AmbientGround {}

    Column {
        anchors.centerIn: parent
        width: Math.min(760, page.width - 48)
        spacing: 14

        Rectangle {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 132
            height: 132
            radius: 66
            color: C.alpha(C.accent, 0.14)

            Icon { anchors.centerIn: parent; name: curfew.icon; filled: true; size: 68; color: C.accent3 }
        }
        CentredText {
            topPadding: 14
            text: curfew.title
            size: 40
            weight: 700
            lines: 2
        }
        CentredText {
            bottomPadding: 22
            text: curfew.text
            size: 19
            color: C.muted
            lines: 3
        }
        TButton {
            anchors.horizontalCenter: parent.horizontalCenter
            icon: "switch_account"
            text: I18n.l("Changer de profil", "Switch profile")
            autofocus: true
            onTapped: curfew.switchProfile()
        }
    }
}
