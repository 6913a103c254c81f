import QtQuick
import Tavlo.Artwork
import Tavlo.Ui
import Tavlo.Profiles

/// The page "profile_editor": the form beside the avatars, or above them in a narrow window.
Page {
    id: page

    property alias profileId: editor.profileId

    readonly property real bodyWidth: Math.min(1152, scroll.rowWidth - 24)
    readonly property bool wide: bodyWidth >= 860

    closesOnBack: false
    onBack: editor.leave()

    ProfileEditor { id: editor; onFinished: page.close() }

    AmbientGround {}

    TScroll {
        id: scroll
        anchors.fill: parent

        Grid {
            x: (scroll.rowWidth - page.bodyWidth) / 2
            topPadding: Math.max(12, (scroll.height - form.height) / 2 - 32)
            columns: page.wide ? 2 : 1
            columnSpacing: 64
            rowSpacing: 32

            FocusRegion {
                width: page.wide ? page.bodyWidth * 0.4 : page.bodyWidth
                height: form.height

                Column {
                    id: form
                    width: parent.width
                    spacing: 12

                    TText {
                        width: parent.width
                        text: editor.profileId ? I18n.l("Modifier le profil", "Edit profile")
                                               : I18n.l("Nouveau profil", "New profile")
                        size: 32
                        weight: 700
                    }
                    Row {
                        topPadding: 12
                        bottomPadding: 8
                        spacing: 20

                        ProfileAvatar { avatar: editor.avatar; name: editor.name; size: 104; radius: 27 }
                        TvInput {
                            anchors.verticalCenter: parent.verticalCenter
                            width: form.width - 124
                            icon: "person"
                            hint: I18n.l("Nom", "Name")
                            maxLength: 24
                            autofocus: true
                            value: editor.name
                            onEdited: text => editor.name = text
                        }
                    }
                    SwitchRow {
                        width: parent.width
                        icon: "child_care"
                        text: I18n.l("Profil enfant", "Kids profile")
                        subtitle: I18n.l("Chaînes pour enfants, films et séries hors des catégories fermées, aux heures permises",
                                         "Children's channels, films and series outside closed categories, at the allowed times")
                        checked: editor.kids
                        onToggled: on => editor.kids = on
                    }
                    ListRow {
                        width: parent.width
                        icon: "lock"
                        text: I18n.l("Code PIN", "PIN")
                        subtitle: editor.kids ? I18n.l("Demandé pour ouvrir ce profil", "Asked to open this profile")
                                              : I18n.l("Protège ce profil et le contrôle parental",
                                                       "Protects this profile and the parental controls")
                        value: editor.hasPin ? "• • • •" : I18n.l("Aucun", "None")
                        opens: true
                        onTapped: editor.changePin()
                    }
                    ListRow {
                        width: parent.width
                        visible: editor.offersOwnPicture
                        inert: editor.uploading
                        icon: "add_a_photo"
                        text: I18n.l("Ma propre photo", "My own picture")
                        opens: !editor.uploading
                        trailing: Spinner { visible: editor.uploading; size: visible ? 20 : 0 }
                        onTapped: editor.choosePicture()
                    }
                    TText {
                        width: parent.width
                        height: Ui.px(40)
                        verticalAlignment: Text.AlignVCenter
                        text: editor.error
                        size: 15
                        lines: 2
                        color: C.danger
                    }
                    Flow {
                        width: parent.width
                        spacing: 12

                        TButton {
                            text: I18n.l("Enregistrer", "Save")
                            color: C.accent
                            busy: editor.busy
                            inert: editor.busy || editor.uploading
                            onTapped: editor.save()
                        }
                        TButton { text: I18n.l("Annuler", "Cancel"); onTapped: page.close() }
                        TButton {
                            visible: editor.canRemove
                            inert: editor.busy
                            icon: "delete"
                            text: I18n.l("Supprimer", "Delete")
                            onTapped: editor.remove()
                        }
                    }
                }
            }

            ProfileAvatarPicker {
                width: page.wide ? page.bodyWidth * 0.6 - 64 : page.bodyWidth
                maxTileSize: 104
                selected: editor.avatar
                onChosen: address => editor.avatar = address
            }
        }
    }
}
