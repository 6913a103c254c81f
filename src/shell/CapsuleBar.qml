import QtQuick
import Tavlo.Shell
import Tavlo.Ui

/// The floating pill of sections above the content, and the clock.
NavRegion {
    id: root

    property alias backdrop: glass.backdrop
    readonly property NavBar bar: navigator.bar

    height: 64
    enteredBy: 0 // the shell leads here by itself
    leftBy: FocusRegion.Down

    Glass {
        id: glass
        anchors.centerIn: parent
        scale: Math.min(1, (root.width - 24 - (clock.visible ? 2 * (clock.width + 20) : 0)) / width)
        radius: Math.min(40, height / 2)
        blur: 22
        horizontalPadding: 6
        verticalPadding: 5
        borderColor: C.ink(0.12)

        Row {
            spacing: 4

            Repeater {
                model: root.bar.entries

                SectionItem {
                    id: item

                    readonly property bool isSearch: name === "search"

                    region: root
                    width: isSearch ? 44 : caption.width + 36
                    height: 42
                    radius: 21
                    focusScale: 1.05
                    tooltip: isSearch ? title : ""

                    Row {
                        id: caption
                        anchors.centerIn: parent
                        spacing: 3

                        TText {
                            visible: !item.isSearch
                            text: item.title
                            size: 14
                            weight: 700
                            color: item.textColor
                        }
                        Icon {
                            anchors.verticalCenter: parent.verticalCenter
                            visible: item.isSearch || item.opensMenu
                            name: item.isSearch ? item.pictogram : "keyboard_arrow_down"
                            size: item.isSearch ? 21 : 17
                            color: item.iconColor
                        }
                    }
                }
            }

            NavItem {
                id: settings
                width: 44
                height: 42
                radius: 21
                focusScale: 1.05
                label: I18n.l("Paramètres", "Settings")
                tooltip: label
                onTapped: root.bar.openSettings()

                Icon { anchors.centerIn: parent; name: "settings"; size: 21; color: settings.iconColor }
            }

            TFocus {
                id: profile
                width: 42
                height: 42
                radius: 21
                focusScale: 1.08
                ownLook: true
                label: I18n.l("Changer de profil", "Switch profile")
                tooltip: root.bar.profile.name || label
                onTapped: root.bar.switchProfile()

                Glow {
                    anchors.fill: parent
                    visible: profile.highlighted
                    radius: profile.radius
                    blur: 14
                    color: C.alpha(C.accent, 0.6)
                }
                Rectangle {
                    anchors.centerIn: parent
                    width: profile.highlighted ? 42 : 38
                    height: width
                    radius: width / 2
                    color: "transparent"
                    border.width: profile.highlighted ? 2 : 1.5
                    border.color: C.alpha(C.accent, profile.highlighted ? 1 : 0.6)
                }
                NavAvatar { anchors.centerIn: parent; bar: root.bar; size: 32 }
            }
        }
    }

    NavClock {
        id: clock
        x: root.width - width - 20
        anchors.verticalCenter: parent.verticalCenter
        text: root.bar.clock
        size: 15
    }
}
