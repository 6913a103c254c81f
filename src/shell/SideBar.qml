import QtQuick
import Tavlo.Shell
import Tavlo.Ui

/// The column of the classic layout: `wide` with profile and names, else a rail of pictograms.
NavRegion {
    id: root

    property bool wide: false
    readonly property NavBar bar: navigator.bar
    readonly property real inset: wide ? 12 : 8

    width: (wide ? 236 : 76) + 1
    enteredBy: FocusRegion.Left
    leftBy: FocusRegion.Right

    component Caption: Item {
        id: caption

        required property NavItem item
        required property bool wide
        property alias icon: pictogram.name

        anchors.fill: parent

        Icon {
            id: pictogram
            x: caption.wide ? 14 : (parent.width - width) / 2
            anchors.verticalCenter: parent.verticalCenter
            size: caption.wide ? 21 : 23
            color: caption.item.iconColor
        }
        TText {
            x: 48
            width: parent.width - x - 8
            anchors.verticalCenter: parent.verticalCenter
            visible: caption.wide
            text: caption.item.label
            size: 14.5
            weight: 600
            color: caption.item.textColor
        }
    }

    Shade {
        anchors.fill: parent
        colors: [C.surface, C.alpha(C.surface, 0)]
    }
    Rectangle {
        anchors.right: parent.right
        width: 1
        height: parent.height
        color: C.border
    }

    TFocus {
        id: profile
        x: root.inset
        y: 20
        width: sections.rowWidth
        height: card.height + 24
        visible: root.wide
        radius: 16
        focusScale: 1.03
        ownLook: true
        label: I18n.l("Changer de profil", "Switch profile")
        onTapped: root.bar.switchProfile()

        Rectangle {
            anchors.fill: parent
            visible: profile.highlighted
            radius: profile.radius
            color: C.alpha(C.accent, 0.12)
            border.width: 2.5
            border.color: C.accent
        }

        Column {
            id: card
            y: 12
            width: parent.width

            Rectangle {
                anchors.horizontalCenter: parent.horizontalCenter
                width: 66
                height: 66
                radius: 33
                color: "transparent"
                border.width: 2
                border.color: C.accent

                Glow { anchors.fill: parent; radius: 33; blur: 16; color: C.alpha(C.accent, 0.35) }
                NavAvatar { anchors.centerIn: parent; bar: root.bar; size: 58 }
            }
            TText {
                x: 12
                width: parent.width - 24
                topPadding: 8
                horizontalAlignment: Text.AlignHCenter
                text: root.bar.profile.name
                size: 14.5
                weight: 700
            }
            TText {
                anchors.horizontalCenter: parent.horizontalCenter
                text: profile.label
                size: 11
                color: C.muted
            }
        }
    }

    TScroll {
        id: sections
        y: root.wide ? profile.y + profile.height : 0
        width: root.width - 1
        height: Math.min(contentHeight + topMargin + bottomMargin, root.height - y - settings.height - 20)
        leftMargin: root.inset
        rightMargin: root.inset
        topMargin: root.wide ? 10 : 12
        bottomMargin: 8

        Column {
            spacing: 4

            Repeater {
                model: root.bar.entries

                SectionItem {
                    id: item
                    region: root
                    width: sections.rowWidth
                    height: root.wide ? 46 : 48
                    radius: 13
                    focusScale: root.wide ? 1.02 : 1.05
                    tooltip: root.wide ? "" : title

                    Caption { item: item; wide: root.wide; icon: item.pictogram }
                }
            }
        }
    }

    Rectangle {
        id: divider
        x: 12
        y: sections.y + sections.height
        width: root.width - 25
        height: 1
        color: C.border
    }

    NavItem {
        id: settings
        x: root.inset
        y: divider.y + 8
        width: sections.rowWidth
        height: 48
        radius: 13
        focusScale: root.wide ? 1.02 : 1.05
        label: I18n.l("Paramètres", "Settings")
        tooltip: root.wide ? "" : label
        onTapped: root.bar.openSettings()

        Caption { item: settings; wide: root.wide; icon: "settings-fill" }
    }
}
