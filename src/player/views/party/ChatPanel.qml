import QtQuick
import Tavlo.Player
import Tavlo.Ui

/// The page "party_chat": the conversation along the right edge. The picture stays as it is.
Page {
    id: page

    property PartyChat chat
    property string code
    readonly property bool isOver: chat?.isOver ?? false

    function send() {
        chat?.say(field.value)
        field.value = ""
        field.revision++
    }

    kind: Page.Sheet
    onIsOverChanged: if (isOver) close()

    MouseArea { anchors.fill: parent; onClicked: page.close() }

    Rectangle {
        x: page.width - width * page.presence
        width: Math.max(280, Math.min(360, page.width * 0.42))
        height: page.height
        color: C.alpha(C.bg, 0.96)

        MouseArea { anchors.fill: parent }
        Rectangle { width: 1; height: parent.height; color: C.border }

        Icon { x: 16; y: 27; name: "chat-fill"; size: 22; color: C.accent3 }
        TText {
            x: 48
            anchors.verticalCenter: closer.verticalCenter
            width: closer.x - x
            text: page.code === "" ? "Watch party" : "Watch party · " + page.code
            size: 18
            weight: 700
        }
        IconButton {
            id: closer
            x: parent.width - width - 10
            y: 16
            icon: "close"
            label: I18n.l("Fermer", "Close")
            onTapped: page.close()
        }

        ListView {
            id: lines
            anchors { top: closer.bottom; bottom: tools.top; left: tools.left; right: tools.right }
            anchors.topMargin: 8
            anchors.bottomMargin: 16
            clip: true
            spacing: 8
            verticalLayoutDirection: ListView.BottomToTop
            model: page.chat?.lines ?? null
            delegate: ChatBubble { width: ListView.view.width }
            onCountChanged: positionViewAtBeginning()

            WheelSteps { view: lines }
        }
        TText {
            anchors.centerIn: lines
            visible: lines.count === 0
            text: I18n.l("Dis bonjour 👋", "Say hello 👋")
            color: C.muted
        }

        Column {
            id: tools
            anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
            anchors.margins: 18
            spacing: 12

            Row {
                spacing: 8

                Repeater {
                    model: ["👍", "😂", "😮", "❤️", "🍿"]
                    delegate: TButton {
                        id: reaction

                        required property int index
                        required property string modelData

                        width: (tools.width - 32) / 5
                        height: 48
                        label: modelData
                        color: highlighted ? C.accent : "transparent"
                        autofocus: index === 0
                        onTapped: page.chat?.react(modelData)

                        SaidText { anchors.centerIn: parent; text: reaction.modelData; loneSize: 22 }
                    }
                }
            }
            Grid {
                id: phrases
                columns: tools.width < Ui.px(236) ? 1 : 2
                spacing: 8

                Repeater {
                    model: [I18n.l("On lance ?", "Shall we start?"), I18n.l("Pause !", "Pause!"),
                            I18n.l("C'est parti 🎬", "Here we go 🎬"), I18n.l("À toute !", "See you!")]
                    delegate: TButton {
                        required property string modelData

                        width: (tools.width - 8 * (phrases.columns - 1)) / phrases.columns
                        radius: height / 2
                        text: modelData
                        textSize: 13.5
                        verticalPadding: 9
                        color: highlighted ? C.accent : "transparent"
                        onTapped: page.chat?.say(modelData)
                    }
                }
            }
            Row {
                spacing: 8

                TvInput {
                    id: field
                    width: tools.width - 56
                    height: 48
                    icon: "chat"
                    hint: I18n.l("Message…", "Message…")
                    maxLength: 500
                    onEdited: text => value = text
                    onAccepted: page.send()
                }
                IconButton {
                    width: 48
                    height: 48
                    style: IconButton.Square
                    icon: "send-fill"
                    color: C.accent
                    label: I18n.l("Envoyer", "Send")
                    onTapped: page.send()
                }
            }
        }
    }
}
