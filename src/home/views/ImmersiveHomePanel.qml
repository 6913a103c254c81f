import QtQuick
import Tavlo.Backdrop
import Tavlo.Cards
import Tavlo.Home
import Tavlo.Ui

/// Presents the title that has the focus, above the rows. While there is none, it invites.
Item {
    id: panel

    required property ImmersiveFocus scope
    /// How far above the panel the cover may reach.
    property real headroom

    signal liveWanted()

    readonly property bool _hasSubject: !!scope && scope.hasSubject
    readonly property var _words: _hasSubject
        ? { label: scope.label, title: info.title, logo: info.logo, pending: info.pending,
            facts: scope.subtitle ? [scope.subtitle, ...info.facts] : info.facts, overview: info.overview }
        : { label: I18n.l("BIENVENUE", "WELCOME"), logo: "", pending: false, facts: [],
            title: I18n.l("On regarde quoi ?", "What shall we watch?"),
            overview: I18n.l("Ce que tu commences t’attendra ici.", "Whatever you start will wait for you here.") }

    TitleInfo { id: info }
    Binding { target: info; property: "item"; value: panel.scope?.item; when: !!panel.scope; restoreMode: Binding.RestoreNone }

    CrossFade {
        // Dark words need the dense part of the veil; light ones can be read further out.
        width: Math.min(720, cover.wanted ? cover.x - 30 : panel.width * (C.isLight ? 0.5 : 0.6))
        height: buttons.y - 12
        key: [panel._words.title, panel._words.label, panel._words.pending, !!panel._words.logo,
              !!panel._words.overview].join("|")
        content: panel._words
        duration: Perf.anim(320)
        apart: true
        delegate: PanelWords {}
    }

    // Without a backdrop the right half would be bare.
    CrossFade {
        id: cover

        readonly property bool wanted: panel._hasSubject && info.settled && info.backdrop === ""

        x: panel.width - width - Math.max(80, Math.round(0.094 * panel.width))
        y: panel.height - height
        width: Math.round(height / 1.5)
        height: Math.min(360, panel.height + panel.headroom)
        visible: wanted
        key: wanted ? info.about.id + "|" + info.about.name : ""
        content: info.about
        duration: Perf.anim(320)

        delegate: Item {
            id: sheet

            required property var content

            anchors.fill: parent

            Glow { anchors.fill: parent; radius: 12; blur: 40; offsetY: 16; color: C.alpha("black", C.isLight ? 0.25 : 0.5) }
            AutoPoster { anchors.fill: parent; item: sheet.content; pictureWidth: 240; radius: 12 }
            Rectangle { anchors.fill: parent; radius: 12; color: "transparent"; border.color: C.ink(0.14) }
        }
    }

    Row {
        id: buttons

        y: panel.height - height
        spacing: 10

        TButton {
            readonly property bool plays: panel._hasSubject && panel.scope.canPlay

            debugLabel: "immersive-play"
            icon: plays ? "play_arrow-fill" : panel._hasSubject ? "info" : "live_tv"
            text: plays ? I18n.l("Reprendre", "Resume")
                : panel._hasSubject ? I18n.l("Voir la fiche", "View details")
                : I18n.l("Regarder la TV en direct", "Watch live TV")
            onTapped: plays ? panel.scope.play() : panel._hasSubject ? panel.scope.open() : panel.liveWanted()
        }
        TButton {
            debugLabel: "immersive-open"
            visible: panel._hasSubject && panel.scope.canPlay && panel.scope.canOpen
            icon: "info"
            text: I18n.l("Voir la fiche", "View details")
            onTapped: panel.scope.open()
        }
    }
}
