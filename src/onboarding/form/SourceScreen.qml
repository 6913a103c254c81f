import QtQuick
import Tavlo.Account
import Tavlo.Onboarding
import Tavlo.Ui

/// Adds a source: over the list of sources, or by itself in a household that has none left.
Page {
    id: page

    property bool canGoBack: false

    onClosed: sourceForm.cancel()

    SourceForm {
        id: sourceForm
        onAdded: if (page.canGoBack) page.close()
    }

    AccountStatus { id: account }

    AmbientGround {}

    ScreenTitle {
        id: title
        text: I18n.l("Ajouter une source", "Add a source")
        canGoBack: page.canGoBack
        onBack: page.close()
    }

    CentredColumn {
        anchors { top: title.bottom; bottom: parent.bottom; horizontalCenter: parent.horizontalCenter }
        anchors.bottomMargin: 24
        columnWidth: Math.min(Ui.px(460), page.width - 48)
        spacing: 12

        ornament: TavloWordmark {
            anchors.horizontalCenter: parent.horizontalCenter
            logoSize: 38
            textSize: 24
        }
        CentredText {
            bottomPadding: 14
            text: account.restoring ? I18n.l("Récupération de ton compte…", "Restoring your account…")
                                    : I18n.l("Ajoute ta source de streaming", "Add your streaming source")
            color: C.muted
        }

        Row {
            id: types
            width: parent.width
            bottomPadding: 6
            spacing: 8
            enabled: !sourceForm.busy

            TypePill { text: "Xtream"; type: SourceForm.Xtream }
            TypePill { text: "M3U"; type: SourceForm.M3u }
            TypePill { text: "Stalker"; type: SourceForm.Stalker }
        }

        SourceFields { id: fields; width: parent.width; form: sourceForm }

        TButton {
            width: parent.width
            text: sourceForm.busy ? "" : label
            label: I18n.l("Se connecter", "Connect")
            color: C.accent
            verticalPadding: 15
            autofocus: true
            busy: sourceForm.busy
            onTapped: sourceForm.submit()
        }
        // Without a source there are no settings, and so no other way to an account or a backup.
        Grid {
            anchors.horizontalCenter: parent.horizontalCenter
            visible: !page.canGoBack
            columns: parent.width < Ui.px(440) ? 1 : 2
            horizontalItemAlignment: Grid.AlignHCenter
            spacing: 8

            TextLink {
                visible: account.showsBanner
                text: account.signedIn ? I18n.l("Changer de compte", "Use another account")
                                       : I18n.l("J'ai déjà un compte Tavlo", "I already have a Tavlo account")
                onTapped: sourceForm.signIn()
            }
            TextLink {
                icon: "settings_backup_restore"
                text: I18n.l("Importer une sauvegarde", "Import a backup")
                onTapped: sourceForm.importBackup()
            }
        }
        Item {
            width: 1
            height: fields.lineHeight - parent.spacing
            visible: sourceForm.type !== SourceForm.Xtream
        }
    }

    component TypePill: TFocus {
        id: pill

        required property string text
        required property int type
        readonly property bool chosen: sourceForm.type === type

        width: (types.width - 2 * types.spacing) / 3
        height: Ui.px(20) + 22
        radius: height / 2
        label: text
        ownLook: true
        onTapped: sourceForm.type = type

        Rectangle {
            anchors.fill: parent
            radius: pill.radius
            color: pill.chosen ? C.accent : C.card
            border.width: pill.highlighted ? 3 : 1
            border.color: pill.highlighted ? C.text : pill.chosen ? C.accent : C.border
        }
        TText {
            anchors.centerIn: parent
            text: pill.text
            weight: 700
            color: pill.chosen ? C.bg : C.text
        }
    }
}
