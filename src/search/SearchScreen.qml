import QtQuick
import Tavlo.Backdrop
import Tavlo.Search
import Tavlo.Ui

/// The search section.
Section {
    id: screen

    readonly property real inset: classic || Responsive.isPhone ? 20 : 48

    focusTarget: () => field
    memory: search.text
    onResumed: text => search.searchFor(text)
    backdrop: DimmedBackdrop { scope: immersive }

    ImmersiveFocus { id: immersive; hosted: false }
    Search { id: search; onTextChanged: immersive.clear() }

    FocusRegion {
        id: head

        x: screen.inset
        y: screen.classic ? 16 : 8
        width: screen.width - 2 * x
        height: field.height

        TvInput {
            id: field

            width: parent.width
            hint: search.findsPeople ? I18n.l("Cherche un film, une série, une chaîne, une personne…",
                                              "Search for a film, a series, a channel, a person…")
                                     : I18n.l("Cherche un film, une série, une chaîne, un programme…",
                                              "Search for a film, a series, a channel, a program…")
            label: I18n.l("Rechercher", "Search")
            maxLength: 100
            value: search.text
            revision: search.revision
            onEdited: text => search.text = text
            onAccepted: search.searchFor(text)
        }
    }
    Item {
        anchors { fill: parent; topMargin: head.y + head.height + 6 }

        SearchStartView {
            anchors.fill: parent
            visible: search.state === Search.Start
            start: search.start
            inset: screen.inset
            onRepeated: query => {
                field.take()
                search.searchFor(query)
            }
            onCleared: field.take()
        }
        SearchResults {
            anchors.fill: parent
            visible: search.state === Search.Found
            search: search
            inset: screen.inset
        }
        Spinner { anchors.centerIn: parent; visible: search.state === Search.Searching }
        EmptyState {
            readonly property bool failed: search.state === Search.Failed

            anchors.centerIn: parent
            visible: failed || search.state === Search.NothingFound
            icon: failed ? "cloud_off" : "search"
            title: I18n.l("Aucun résultat", "No results")
            subtitle: failed ? I18n.l("Ta source n’a pas répondu : tout n’a pas pu être cherché.",
                                      "Your source did not answer, so not everything could be searched.")
                             : I18n.l("Essaie un autre mot, ou moins de lettres.",
                                      "Try another word, or fewer letters.")
        }
    }
}
