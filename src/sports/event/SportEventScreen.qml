import QtQuick
import Tavlo.Artwork
import Tavlo.Sports
import Tavlo.Ui

/// The page "sport_event": the channels that may show `event`, and its broadcasters.
Page {
    id: page

    property alias event: match.event
    property bool _showsChannels: true

    function _look(broadcaster: string) {
        match.filter = broadcaster
        _showsChannels = true
        channelsPill.take()
        handoff.request(() => channels.count > 0 ? channels : null)
    }

    // A match that runs is one OK away.
    Component.onCompleted: handoff.request(() => channels.count > 0 ? channels : null, () => !match.canRemind)

    EventChannels { id: match }
    FocusHandoff { id: handoff }
    AmbientGround {}

    Item {
        anchors.horizontalCenter: parent.horizontalCenter
        width: Math.min(Ui.px(880), page.width - 48)
        height: page.height

        ScreenTitle { id: heading; x: -12; text: match.league; onBack: page.goBack() }

        Row {
            id: header
            y: heading.y + heading.height + 16
            width: parent.width
            spacing: 20

            NetImage {
                id: thumb
                width: 200
                height: 112
                visible: match.thumb !== ""
                radius: 12
                url: match.thumb
                fallback: Rectangle { radius: 12; color: C.card }
            }
            Column {
                width: parent.width - x
                spacing: 6

                TText { width: parent.width; text: match.title; size: 24; weight: 800; lines: 2 }
                TText { width: parent.width; text: match.whenAndWhere; size: 16; color: C.muted; bottomPadding: 6 }
                TButton {
                    visible: match.canRemind
                    icon: "notifications"
                    text: I18n.l("Me rappeler", "Remind me")
                    verticalPadding: 9
                    autofocus: true
                    onTapped: match.remind()
                }
            }
        }
        Row {
            id: tabs
            y: header.y + header.height + 20
            spacing: 8

            Pill {
                id: channelsPill
                text: I18n.l("Chaînes", "Channels")
                selected: page._showsChannels
                autofocus: !match.canRemind
                onTapped: page._showsChannels = true
            }
            Pill {
                text: I18n.l("Diffuseurs", "Broadcasters")
                selected: !page._showsChannels
                onTapped: page._showsChannels = false
            }
            TText {
                anchors.verticalCenter: parent.verticalCenter
                width: Math.max(0, Math.min(implicitWidth, 400, header.width - x - 56))
                visible: match.filter !== ""
                leftPadding: 12
                text: I18n.l("Filtre : %1", "Filter: %1").arg(match.filter)
                color: C.muted
            }
            IconButton {
                anchors.verticalCenter: parent.verticalCenter
                visible: match.filter !== ""
                icon: "close"
                label: I18n.l("Retirer le filtre", "Remove the filter")
                onTapped: page._look("")
            }
        }
        Item {
            anchors { fill: parent; topMargin: tabs.y + tabs.height + 6 }

            TList {
                id: channels
                anchors { fill: parent; leftMargin: -gutter; rightMargin: -gutter }
                visible: page._showsChannels
                fade: 40
                spacing: 8
                model: match.hits

                delegate: SportPlate {
                    id: hit

                    required property int index
                    required property string name
                    required property string cover
                    required property string program
                    required property bool isPending

                    width: channels.rowWidth
                    label: name
                    outlined: program !== ""
                    onTapped: match.play(index)

                    ChannelLogo {
                        x: 18
                        anchors.verticalCenter: parent.verticalCenter
                        width: 62
                        height: 44
                        radius: 6
                        name: hit.name
                        cover: hit.cover
                    }
                    SportWords {
                        x: 96
                        width: hit.width - x - 60
                        title: hit.name
                        detail: hit.isPending ? I18n.l("vérification du programme…", "checking guide…") : hit.program
                        detailColor: hit.isPending ? C.muted : C.accent2
                    }
                    Icon {
                        x: hit.width - 48
                        anchors.verticalCenter: parent.verticalCenter
                        name: "play_arrow"
                        filled: true
                        size: 28
                        color: hit.highlighted ? C.accent3 : C.muted
                    }
                }
            }
            TList {
                id: broadcasters
                anchors { fill: parent; leftMargin: -gutter; rightMargin: -gutter }
                visible: !page._showsChannels
                fade: 40
                spacing: 8
                model: match.broadcasters

                delegate: SportPlate {
                    id: station

                    required property string name
                    required property string country

                    width: broadcasters.rowWidth
                    label: name
                    onTapped: page._look(name)

                    SportWords { x: 22; width: go.x - x - 12; title: station.name; detail: station.country }
                    TText {
                        id: go
                        anchors { right: parent.right; rightMargin: 22; verticalCenter: parent.verticalCenter }
                        text: I18n.l("chercher ›", "search ›")
                        color: station.highlighted ? C.accent3 : C.muted
                    }
                }
            }
            Spinner { anchors.centerIn: parent; visible: match.loading }
            EmptyState {
                anchors.centerIn: parent
                width: Math.min(parent.width, Ui.px(620))
                visible: !match.loading && (page._showsChannels ? channels : broadcasters).count === 0
                icon: "live_tv"
                title: !page._showsChannels
                       ? I18n.l("TheSportsDB ne liste pas de diffuseur pour ce match (ou ta clé ne couvre pas cette donnée).",
                                "TheSportsDB lists no broadcaster for this game (or your key does not cover that data).")
                       : match.trouble
                         || I18n.l("Aucune chaîne sport trouvée dans ta playlist pour ce match. Essaie l'onglet Diffuseurs, puis clique un diffuseur pour une recherche approfondie.",
                                   "No sport channel found in your playlist for this game. Try the Broadcasters tab, then tap one for a deeper search.")
            }
        }
    }
}
