import QtQuick
import Tavlo.Taste
import Tavlo.Ui

/// The page "tonight": three questions, then one proposal at a time.
Page {
    id: page

    readonly property bool _asks: tonight.stage === Tonight.Asking
    readonly property bool _proposes: tonight.stage === Tonight.Proposing

    Tonight {
        id: tonight

        readonly property int phase: stage * 4 + questions.step

        onPhaseChanged: handoff.request(() => page._proposes ? watch : answers.itemAt(0))
    }
    FocusHandoff { id: handoff }
    AmbientGround {}
    TitleGround { visible: page._proposes; shown: tonight.shown }
    ScreenTitle {
        id: bar
        visible: tonight.stage !== Tonight.Gathering
        text: page._asks ? tonight.questions.question : ""
        autofocus: tonight.stage === Tonight.Empty
        onBack: tonight.questions.step === 0 ? page.close() : tonight.questions.stepBack()
    }
    TText {
        x: bar.x + 54
        y: bar.y + bar.height
        visible: page._asks
        text: I18n.l("Question %1/3", "Question %1/3").arg(tonight.questions.step + 1)
        size: 16
        weight: 600
        color: C.accent3
    }

    TScroll {
        id: scroll

        readonly property real room: page.height - 190

        anchors.centerIn: parent
        anchors.verticalCenterOffset: 36
        width: Math.min(page.width - 32, Ui.px(1140))
        height: Math.min(grid.height + 2 * gutter, room)
        gutter: 24
        visible: page._asks

        Grid {
            id: grid
            x: (scroll.rowWidth - width) / 2
            columns: page.width < Ui.px(760) ? 2 : 4
            spacing: 20

            Repeater {
                id: answers
                model: tonight.questions.answers

                AnswerCard {
                    required property int index
                    required property var modelData

                    width: (scroll.rowWidth + grid.spacing) / grid.columns - grid.spacing
                    // With large texts, too, two rows fit.
                    height: Math.min(Ui.px(190), (scroll.room - 2 * scroll.gutter - grid.spacing) / 2)
                    label: modelData.text
                    icon: modelData.icon
                    autofocus: index === 0
                    // Later: the answer replaces this very tile.
                    onTapped: Qt.callLater(page.answer, index)
                }
            }
        }
    }
    function answer(place: int) { tonight.questions.answer(place) }

    Spinner { anchors.centerIn: parent; visible: tonight.stage === Tonight.Gathering }
    EmptyState {
        anchors.centerIn: parent
        visible: tonight.stage === Tonight.Empty
        icon: "movie"
        title: tonight.areAllTooLong
            ? I18n.l("Aucun film de moins d'1h45 pour cette envie.", "No film under 1h45 for this mood.")
            : !tonight.hasCatalog
            ? I18n.l("Impossible de te proposer un titre — ouvre d'abord Films une fois pour charger le catalogue.",
                     "Nothing to propose — open Films once so the catalog is loaded.")
            : tonight.isForChild
            ? I18n.l("Aucune catégorie qui convienne n'est ouverte à ce profil.",
                     "No category that fits is open to this profile.")
            : I18n.l("Rien de nouveau à proposer pour l’instant.", "Nothing new to suggest right now.")
        subtitle: tonight.hasCatalog && tonight.isForChild && !tonight.areAllTooLong
            ? I18n.l("Un adulte peut en ouvrir dans Paramètres › Contrôle parental.",
                     "An adult can open some in Settings › Parental controls.")
            : ""
    }

    TitleShowcase {
        anchors.centerIn: parent
        visible: page._proposes
        room: page.width
        shown: tonight.shown
        posterHeight: Math.max(360, Math.round(page.height * 0.5))
        wordsWidth: Ui.px(800)
        heading: tonight.isOffMood
            ? I18n.l("Aucune catégorie pour cette envie — au hasard", "No category for this mood — picked at random")
            : I18n.l("Ce soir, je te propose", "Tonight I suggest")
        noPlot: I18n.l("Pas de résumé disponible.", "No synopsis available.")

        TButton {
            id: watch
            text: I18n.l("Regarder", "Watch")
            icon: "play_arrow-fill"
            color: C.accent
            autofocus: true
            onTapped: tonight.watch()
        }
        TButton { visible: tonight.hasTrailers; text: I18n.l("Bande-annonce", "Trailer"); onTapped: tonight.showTrailer() }
        TButton { text: I18n.l("Un autre", "Another one"); icon: "casino"; onTapped: tonight.another() }
        TButton { visible: tonight.canCompare; text: I18n.l("Comparer 4 idées", "Compare 4 picks"); onTapped: tonight.compare() }
        TButton { text: I18n.l("Fiche", "Details"); onTapped: tonight.openDetails() }
    }
}
