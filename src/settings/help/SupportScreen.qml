import QtQuick
import Tavlo.Settings
import Tavlo.Ui

/// The page "support": a form for a bug or an idea, and the user's tickets.
HelpPage {
    property alias token: support.token

    title: I18n.l("Assistance", "Support")

    Support { id: support }

    HelpCard {
        width: parent.width
        spacing: 12

        ChoiceRow {
            width: parent?.width ?? 0
            icon: support.isBug ? "error" : "wand_stars"
            text: I18n.l("Il s'agit de", "This is about")
            subtitle: support.isBug ? I18n.l("Le journal de cette session est joint, sans mots de passe.",
                                             "This session's journal is attached, without passwords.") : ""
            options: [{ code: "bug", text: I18n.l("Un problème", "A problem") },
                      { code: "idea", text: I18n.l("Une idée", "An idea") }]
            current: support.isBug ? "bug" : "idea"
            onChosen: code => support.isBug = code === "bug"
        }
        TvInput {
            width: parent?.width ?? 0
            icon: "text_fields"
            hint: I18n.l("Sujet", "Subject")
            maxLength: 120
            autofocus: true
            value: support.subject
            onEdited: text => support.subject = text
        }
        TvInput {
            width: parent?.width ?? 0
            icon: "edit"
            hint: I18n.l("Ton message", "Your message")
            value: support.text
            onEdited: text => support.text = text
        }
        TButton {
            icon: "send"
            text: I18n.l("Envoyer", "Send")
            color: C.accent
            busy: support.sending
            onTapped: support.send()
        }
    }
    TText {
        visible: support.tickets.count > 0
        topPadding: 12
        text: I18n.l("Mes tickets", "My tickets")
        size: 20
        weight: 700
    }
    Repeater {
        model: support.tickets

        HelpCard {
            id: ticket

            required property int index
            required property string subject
            required property string status
            required property var messages
            required property string draft

            width: parent?.width ?? 0

            TText {
                width: parent?.width ?? 0
                rightPadding: standing.width + 16
                text: ticket.subject
                size: 18
                weight: 700

                TText {
                    id: standing
                    anchors { right: parent.right; baseline: parent.baseline }
                    text: ticket.status
                    color: C.accent3
                }
            }
            Repeater {
                model: ticket.messages

                TText {
                    required property var modelData

                    width: parent?.width ?? 0
                    text: modelData.isMine ? modelData.body : "Tavlo: " + modelData.body
                    size: 16
                    color: modelData.isMine ? C.muted : C.text
                    lines: 0
                }
            }
            Row {
                width: parent?.width ?? 0
                spacing: 12

                TvInput {
                    width: parent.width - answer.width - 12
                    icon: "edit"
                    hint: I18n.l("Ta réponse", "Your reply")
                    value: ticket.draft
                    onEdited: text => support.setDraft(ticket.index, text)
                }
                TButton {
                    id: answer
                    anchors.verticalCenter: parent.verticalCenter
                    text: I18n.l("Répondre", "Reply")
                    onTapped: support.reply(ticket.index)
                }
            }
        }
    }
}
