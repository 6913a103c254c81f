import QtQuick
import Tavlo.Taste
import Tavlo.Ui

/// The page "taste_match": the quiz that teaches the taste profile.
Page {
    id: page

    TasteQuiz {
        id: quiz

        readonly property bool asks: stage === TasteQuiz.Asking

        onAsksChanged: if (asks) handoff.request(() => love)
        onAdvanced: verdict => {
            card.side = -verdict
            if (!Perf.reduced)
                coming.restart()
        }
    }
    FocusHandoff { id: handoff }
    AmbientGround {}
    TitleGround { visible: quiz.asks; shown: quiz.shown }
    ScreenTitle {
        text: I18n.l("Tes préférences", "Your preferences")
        autofocus: quiz.stage === TasteQuiz.Empty
        onBack: page.close()
    }
    Spinner { anchors.centerIn: parent; visible: quiz.stage === TasteQuiz.Loading }
    EmptyState {
        anchors.centerIn: parent
        visible: quiz.stage === TasteQuiz.Empty
        icon: "movie"
        title: quiz.hasCatalog
            ? I18n.l("Rien à te demander : il faut des catégories par genre et des films avec une affiche.",
                     "Nothing to ask about: this takes categories by genre, and films with a poster.")
            : I18n.l("Catalogue pas encore chargé — ouvre Films une fois.", "Catalog not loaded yet — open Films once.")
    }

    Item {
        anchors.fill: parent
        visible: quiz.asks

        Column {
            anchors.horizontalCenter: parent.horizontalCenter
            y: page.width < 1000 ? 100 : 54
            spacing: 8

            TText {
                anchors.horizontalCenter: parent.horizontalCenter
                text: `${quiz.place + 1} / ${quiz.count}`
                size: 16
                weight: 700
                color: C.muted
            }
            ProgressBar { width: 220; value: (quiz.place + 1) / Math.max(1, quiz.count) }
        }
        TitleShowcase {
            id: card

            property int side: 0
            property real presence: 1

            anchors.centerIn: parent
            anchors.horizontalCenterOffset: side * (1 - presence) * width / 4
            opacity: presence
            room: page.width
            shown: quiz.shown
            heading: quiz.genre
            posterHeight: Math.min(560, page.height - 300)
            wordsWidth: Ui.px(560)
            plotLines: page.height < 900 ? 8 : 12
            noPlot: I18n.l("Pas de synopsis pour ce titre.", "No synopsis for this title.")
        }
        NumberAnimation { id: coming; target: card; property: "presence"; from: 0; to: 1; duration: 240; easing.type: Easing.OutCubic }
        Grid {
            anchors.horizontalCenter: parent.horizontalCenter
            y: Math.min(page.height - height - 16, page.height / 2 + card.posterHeight / 2 + 40)
            columns: page.width < 640 ? 1 : 3
            spacing: 14
            horizontalItemAlignment: Grid.AlignHCenter

            TButton {
                text: I18n.l("Pas pour moi", "Not for me")
                icon: "thumb_down"
                focusScale: 1.05
                onTapped: quiz.answer(TasteQuiz.Passed)
            }
            TButton {
                text: I18n.l("Connais pas", "Never seen")
                icon: "help"
                focusScale: 1.05
                onTapped: quiz.answer(TasteQuiz.NeverSeen)
            }
            TButton {
                id: love
                text: I18n.l("J'adore", "Love it")
                icon: "favorite-fill"
                color: C.accent
                focusScale: 1.05
                autofocus: true
                onTapped: quiz.answer(TasteQuiz.Loved)
            }
        }
    }

    Grid {
        anchors.centerIn: parent
        visible: quiz.stage === TasteQuiz.Done
        columns: 1
        spacing: 18
        horizontalItemAlignment: Grid.AlignHCenter

        Icon { name: "tune"; size: 64; color: C.accent3 }
        TText { text: I18n.l("Préférences enregistrées", "Preferences saved"); size: 34; weight: 800 }
        TText {
            text: I18n.l("Titres appréciés : %1 · Écartés : %2", "Liked titles: %1 · Passed: %2").arg(quiz.loved).arg(quiz.passed)
            size: 19
            color: C.body
        }
        TText {
            visible: quiz.topGenres !== ""
            text: I18n.l("Tes genres du moment : %1", "Your current genres: %1").arg(quiz.topGenres)
            size: 19
            weight: 700
            color: C.accent3
        }
        TText {
            width: Math.min(Ui.px(640), page.width - 48)
            bottomPadding: 12
            horizontalAlignment: Text.AlignHCenter
            text: I18n.l("La recherche IA et les idées de « Découvrir » en tiennent compte dès maintenant.",
                         "AI search and the Discover picks use this right away.")
            size: 16
            lines: 0
            color: C.muted
        }
        TButton { text: I18n.l("Terminé", "Done"); icon: "check"; color: C.accent; autofocus: true; onTapped: page.close() }
    }
}
