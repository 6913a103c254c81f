import QtQuick
import Tavlo.Together
import Tavlo.Ui

/// The page "match". With a `code` it joins that game, else it hosts one.
TitledPage {
    id: page

    property string code

    readonly property bool voting: game.stage === MovieMatch.Voting
    readonly property bool matched: game.stage === MovieMatch.Matched
    readonly property bool showsCode: game.stage === MovieMatch.Inviting || game.stage === MovieMatch.Unheard

    component Line: CentredText { visible: text !== "" }

    component VoteButton: IconButton {
        width: 72
        height: 72
        radius: 36
        style: IconButton.Square
        iconSize: 32
    }

    title: I18n.l("Soirée à deux", "Movie match")
    backTakesFocus: true
    onVotingChanged: if (voting) Qt.callLater(like.take)
    onMatchedChanged: if (matched) Qt.callLater(details.take)
    Component.onCompleted: game.start(code)

    MovieMatch { id: game }

    Spinner { anchors.centerIn: parent; visible: game.stage === MovieMatch.Connecting }

    EmptyState {
        anchors.centerIn: parent
        visible: game.stage === MovieMatch.Failed
        icon: "cloud_off"
        title: I18n.l("Service temps réel indisponible.", "Realtime service unavailable.")
        titleColor: C.danger
    }

    Column {
        anchors.centerIn: parent
        width: Math.min(560, page.width - 48)
        spacing: 16

        Line {
            size: page.matched ? 34 : page.voting ? 17 : 24
            weight: 700
            color: page.matched ? C.accent3 : page.voting ? C.muted : C.text
            text: {
                switch (game.stage) {
                case MovieMatch.Inviting: return I18n.l("Code de la soirée :", "Match code:")
                case MovieMatch.Unheard: return game.nobodyAnswered
                case MovieMatch.Waiting: return I18n.l("En attente du jeu…", "Waiting for the deck…")
                case MovieMatch.Voting: return game.counter
                case MovieMatch.Done:
                    return I18n.l("Tu as tout vu ! Attends les votes de l'autre — le match s'affichera ici.",
                                  "You went through them all! Waiting for the other votes — the match shows up here.")
                case MovieMatch.Matched: return I18n.l("C'est un match !", "It's a match!")
                default: return ""
                }
            }
        }
        RoomCode { width: parent.width; visible: page.showsCode; text: game.code }
        Line {
            size: 17
            color: C.muted
            text: game.stage === MovieMatch.Inviting
                  ? I18n.l("L'autre personne : Paramètres → Profil et langue → Appareils & foyer → Soirée à deux — rejoindre, avec ce code. Le jeu démarre dès que le paquet d'affiches est prêt.",
                           "The other person: Settings → Profile & language → Devices & household → Movie match — join, with this code. The game starts once the deck is ready.")
                  : game.stage === MovieMatch.Waiting
                    ? I18n.l("Connecté ! L'hôte prépare les affiches.",
                             "Connected! The host is preparing the posters.")
                    : ""
        }

        Rectangle {
            anchors.horizontalCenter: parent.horizontalCenter
            width: height * 2 / 3
            height: Math.max(60, Math.min(page.matched ? 300 : 540, page.height - 330))
            visible: page.voting || page.matched
            radius: 14
            color: C.card

            NetImage { anchors.fill: parent; url: game.cover; radius: 14 }
        }
        Line { visible: page.voting || page.matched; text: game.title; size: 24; weight: 700; lines: 1 }

        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            visible: page.voting
            spacing: 40

            VoteButton { icon: "thumb_down"; label: I18n.l("Passer", "Pass"); onTapped: game.vote(false) }
            VoteButton {
                id: like
                icon: "favorite-fill"
                color: "#FB7185"
                label: I18n.l("J’aime", "Like")
                onTapped: game.vote(true)
            }
        }
        TButton {
            id: details
            anchors.horizontalCenter: parent.horizontalCenter
            visible: page.matched
            icon: "info"
            text: I18n.l("Voir la fiche", "View details")
            color: C.accent
            onTapped: game.openDetails()
        }
    }
}
