import QtQuick
import Tavlo.Settings
import Tavlo.Ui

/// The page "system_status".
HelpPage {
    title: I18n.l("État du système", "System status")
    onlyText: true
    actions: TButton {
        icon: "content_copy"
        text: I18n.l("Copier le journal", "Copy journal")
        onTapped: status.copyJournal()
    }

    SystemStatus { id: status }

    HelpCard {
        width: parent.width
        spacing: 14

        Repeater {
            model: status.rows

            Item {
                id: row

                required property string icon
                required property string name
                required property string fact

                width: parent?.width ?? 0
                height: Math.max(caption.height, answer.height)

                Icon { name: row.icon; size: 22; color: C.accent3 }
                TText { id: caption; x: 38; text: row.name; size: 17; color: C.muted }
                TText {
                    id: answer
                    anchors { left: caption.right; leftMargin: 24; right: parent.right }
                    horizontalAlignment: Text.AlignRight
                    text: row.fact
                    size: 17
                    weight: 600
                    lines: 2
                }
            }
        }
    }
    TText { topPadding: 12; text: I18n.l("Journal de session", "Session journal"); size: 20; weight: 700 }
    TText {
        width: parent.width
        visible: status.hasSupport
        text: I18n.l("Écrans, actions et erreurs de CETTE session — joint automatiquement aux tickets de bug.",
                     "Screens, actions and errors from THIS session — auto-attached to bug tickets.")
        color: C.muted
        lines: 0
    }
    HelpCard {
        width: parent.width

        TextEdit {
            width: parent?.width ?? 0
            text: status.journal
            textFormat: TextEdit.PlainText
            wrapMode: TextEdit.WrapAnywhere
            readOnly: true
            selectByMouse: true
            activeFocusOnPress: false
            color: C.muted
            selectionColor: C.accent
            font.family: Qt.platform.os === "windows" ? "Consolas" : "monospace"
            font.pixelSize: Ui.px(13)
        }
    }
}
