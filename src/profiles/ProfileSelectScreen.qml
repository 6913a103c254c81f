import QtQuick
import Tavlo.Artwork
import Tavlo.Ui
import Tavlo.Profiles

/// Who is watching.
Page {
    id: page

    readonly property int tileCount: picker.profiles.count + (picker.canAdd ? 1 : 0)
    // Tiles shrink to keep one line, until they would be too small to tell apart from the sofa.
    readonly property real gap: Responsive.isPhone ? 28 : 42
    readonly property real tileSize: Math.max(112, Math.min(170, (width - 96) / tileCount - gap))

    onBack: picker.stopManaging()

    ProfileSelect { id: picker }

    AmbientGround {}

    TavloWordmark {
        id: brand
        anchors.horizontalCenter: parent.horizontalCenter
        y: 40
    }

    TScroll {
        id: scroll
        anchors.fill: parent
        anchors.topMargin: brand.y + brand.height

        Column {
            width: scroll.rowWidth
            topPadding: Math.max(0, (scroll.height - title.height - tiles.height - 240) / 2)
            spacing: 56

            TText {
                id: title
                width: parent.width
                horizontalAlignment: Text.AlignHCenter
                text: picker.managing ? I18n.l("Quel profil modifier ?", "Which profile to edit?")
                                      : I18n.l("Qui regarde ?", "Who's watching?")
                size: Responsive.isPhone ? 28 : 40
                weight: 700
            }

            Grid {
                id: tiles
                anchors.horizontalCenter: parent.horizontalCenter
                columns: Math.max(1, Math.floor((page.width - 95) / (page.tileSize + page.gap)))
                columnSpacing: page.gap
                rowSpacing: 28

                Repeater {
                    model: picker.profiles

                    ProfileTile {
                        id: tile

                        required property int index
                        required property string profileId
                        required property string avatar
                        required property string letters
                        required property string ground
                        required name
                        required kids
                        required locked

                        width: page.tileSize
                        autofocus: index === 0
                        onTapped: picker.choose(profileId)

                        ProfileAvatar {
                            avatar: tile.avatar
                            name: tile.name
                            icon: tile.letters
                            color: tile.ground
                            size: tile.width
                            radius: tile.pictureRadius
                        }
                        Rectangle {
                            anchors.fill: parent
                            visible: picker.managing
                            radius: tile.pictureRadius
                            color: C.alpha("black", 0.45)

                            Icon { anchors.centerIn: parent; name: "edit"; size: 44; color: "white" }
                        }
                    }
                }

                ProfileTile {
                    id: newcomer
                    width: page.tileSize
                    visible: picker.canAdd
                    name: I18n.l("Ajouter", "Add")
                    autofocus: picker.profiles.count === 0
                    onTapped: picker.add()

                    Rectangle {
                        anchors.fill: parent
                        radius: newcomer.pictureRadius
                        color: C.card
                        border.color: C.border

                        Icon { anchors.centerIn: parent; name: "add"; size: 56; color: C.muted }
                    }
                }
            }

            Column {
                anchors.horizontalCenter: parent.horizontalCenter
                spacing: 12

                TButton {
                    anchors.horizontalCenter: parent.horizontalCenter
                    visible: picker.profiles.count > 0
                    icon: picker.managing ? "check" : "edit"
                    text: picker.managing ? I18n.l("Terminé", "Done")
                                          : I18n.l("Gérer les profils", "Manage profiles")
                    textSize: 15
                    onTapped: picker.managing ? picker.stopManaging() : picker.startManaging()
                }
                TextLink {
                    anchors.horizontalCenter: parent.horizontalCenter
                    visible: picker.offersSignIn && !picker.managing
                    icon: "login"
                    text: I18n.l("Se connecter", "Sign in")
                    onTapped: picker.signIn()
                }
            }
        }
    }
}
