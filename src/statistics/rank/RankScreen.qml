import QtQuick
import Tavlo.Statistics
import Tavlo.Ui

/// The page "rank": taking part, the own standing, and the leaderboard. The board has no tiles: it
/// takes the focus as a whole, and scrolls.
Page {
    id: page

    readonly property real _side: Math.max(Responsive.pageInset, (width - 1400) / 2)
    readonly property bool _shown: ranking.stage === RankBoard.Shown
    readonly property bool _narrow: width < Ui.px(840)

    RankBoard {
        id: ranking
        onLoaded: if (stage !== RankBoard.Loading) handoff.request(() => page._shown ? scroll : trouble.button)
    }
    FocusHandoff { id: handoff }
    AmbientGround {}
    ScreenTitle { id: bar; x: page._side - 12; room: refresh.x - x - 12; text: I18n.l("Mon rang", "My rank"); onBack: page.close() }
    TButton {
        id: refresh
        x: page.width - page._side - width
        anchors.verticalCenter: bar.verticalCenter
        visible: page._shown
        icon: "refresh"
        text: I18n.l("Actualiser", "Refresh")
        onTapped: ranking.reload()
    }

    TFocus {
        id: optIn
        x: page._side
        y: bar.y + bar.height + 14
        width: page.width - 2 * x
        height: words.height + 28
        radius: 14
        label: I18n.l("Participer au classement mondial", "Take part in the global leaderboard")
        Accessible.role: Accessible.CheckBox
        Accessible.checked: ranking.takesPart
        onTapped: ranking.toggleOptIn()

        Rectangle { anchors.fill: parent; radius: 14; color: C.alpha(C.card, 0.8); border.color: C.border }
        Column {
            id: words
            x: 20
            y: 14
            width: optIn.width - 110

            TText { width: words.width; text: optIn.label; size: 17; weight: 700 }
            TText {
                width: words.width
                text: ranking.isKids
                      ? I18n.l("Un profil enfant ne participe jamais au classement.", "A kids profile never takes part in the leaderboard.")
                      : I18n.l("Envoie les titres terminés sur cet appareil et le nom du profil, affiché dans le classement.",
                               "Sends the titles finished on this device and the profile name, shown in the ranking.")
                size: 14
                lines: 3
                color: C.muted
            }
        }
        Toggle { x: optIn.width - width - 24; anchors.verticalCenter: parent.verticalCenter; checked: ranking.takesPart; opacity: ranking.isKids ? 0.4 : 1 }
    }

    Item {
        id: body
        x: page._side
        y: optIn.y + optIn.height + 18
        width: optIn.width
        height: page.height - y - 28

        Spinner { anchors.centerIn: parent; visible: ranking.stage === RankBoard.Loading }
        FailedState {
            id: trouble
            anchors.centerIn: parent
            visible: ranking.stage === RankBoard.Failed
            title: I18n.l("Classement indisponible pour le moment.", "Leaderboard unavailable right now.")
            onRetried: ranking.reload()
        }
        OwnStanding {
            id: own
            parent: page._narrow ? lead : body
            visible: page._shown
            width: page._narrow ? lead.width : Math.round(body.width * 0.42)
            board: ranking
        }
        StatCard {
            id: card
            x: page._narrow ? 0 : own.width + 18
            width: body.width - x
            height: body.height
            visible: page._shown
            caption: I18n.l("Classement mondial", "Global leaderboard")
            border.width: page.focusedTile?.label !== caption ? 1 : Ui.strongFocus ? 4 : 2
            border.color: border.width === 1 ? C.border : Ui.strongFocus ? Ui.focusColor : C.accent

            CentredText {
                anchors.centerIn: parent
                visible: rows.count === 0
                text: I18n.l("Personne au classement pour l'instant — sois le premier !", "Nobody on the board yet — be the first!")
                color: C.muted
            }
            DpadScroll {
                id: scroll
                anchors.fill: parent
                anchors.leftMargin: -12
                anchors.rightMargin: -12
                autofocus: true
                label: card.caption

                Column {
                    spacing: 8

                    // The own standing scrolls with the board where both don't fit side by side.
                    Item { id: lead; visible: page._narrow; width: scroll.rowWidth; height: own.height + 8 }
                    Repeater {
                        id: rows
                        model: ranking.lines

                        Rectangle {
                            id: line

                            required property int index
                            required property var modelData

                            width: scroll.rowWidth
                            height: Ui.px(52)
                            radius: 14
                            color: modelData.isOwn ? C.alpha(C.accent, 0.16) : C.ink(0.04)
                            border.color: modelData.isOwn ? C.accent : C.border

                            TText {
                                anchors.verticalCenter: parent.verticalCenter
                                x: 8
                                width: 48
                                horizontalAlignment: Text.AlignHCenter
                                text: line.modelData.place
                                size: line.index < 3 ? 24 : 16
                                weight: 700
                                color: line.index < 3 ? C.text : C.muted
                            }
                            TText { anchors.verticalCenter: parent.verticalCenter; x: 64; text: line.modelData.emoji; size: 20 }
                            TText {
                                anchors.verticalCenter: parent.verticalCenter
                                x: 106
                                width: points.x - x - 12
                                text: line.modelData.name
                                size: 17
                                weight: line.modelData.isOwn ? 800 : 500
                                color: line.modelData.isOwn ? C.accent3 : C.text
                            }
                            TText {
                                id: points
                                anchors.verticalCenter: parent.verticalCenter
                                x: line.width - width - 18
                                text: I18n.counted(line.modelData.points, I18n.l("%1 pt", "%1 pt"),
                                                   I18n.l("%1 pts", "%1 pts"))
                                size: 17
                                weight: 700
                            }
                        }
                    }
                }
            }
        }
    }
}
