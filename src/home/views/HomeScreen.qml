import QtQuick
import Tavlo.Ambience
import Tavlo.Backdrop
import Tavlo.Home
import Tavlo.Ui

/// The home section: greeting, the panel of the focused title, and the rows.
Section {
    id: screen

    readonly property real inset: Responsive.isPhone ? 16 : 30

    // One press of OK after the start resumes what was watched last, also where that comes late.
    onLaunched: {
        if (!Responsive.isPhone)
            handoff.request(() => _continueRow())
    }

    function _continueRow(): Item {
        const index = home.continueIndex()
        if (index >= 0)
            rows.currentIndex = index
        return index >= 0 ? rows.currentItem : null
    }

    entry: rows
    focusTarget: () => rows

    Component.onCompleted: home.start()

    FocusHandoff { id: handoff }
    ImmersiveFocus { id: immersive; hosted: home.immersive }

    // The classic layouts have no picture behind their bars.
    Loader {
        anchors.fill: parent
        active: screen.classic || Responsive.isPhone

        sourceComponent: Item {
            AuroraBackground { anchors.fill: parent; visible: !picture.covers }
            SubjectBackdrop { id: picture; anchors.fill: parent; scope: home.immersive ? immersive : null }
        }
    }

    HomeGreeting {
        id: greeting
        x: screen.inset
        y: 24
        width: (importing.visible ? importing.x : customize.x) - x - 12
        text: home.header.greeting
    }

    Rectangle {
        id: importing

        // The right side belongs to the cover of a title that has no backdrop.
        anchors { horizontalCenter: parent.horizontalCenter; verticalCenter: customize.verticalCenter }
        width: wait.width + 36
        height: wait.height + 16
        visible: home.importing && !Responsive.isPhone
        radius: height / 2
        color: home.immersive ? C.veil(0.6) : "transparent"

        Row {
            id: wait
            anchors.centerIn: parent
            spacing: 12

            Spinner { anchors.verticalCenter: parent.verticalCenter; size: 18 }
            TText { text: I18n.l("Chargement du catalogue…", "Loading the catalog…"); color: C.muted }
        }
    }

    IconButton {
        id: customize
        x: screen.width - width - screen.inset
        y: 24
        width: 48
        height: 48
        icon: "tune"
        iconSize: 24
        color: home.immersive ? "white" : highlighted ? C.text : C.muted
        label: I18n.l("Personnaliser l’accueil", "Customize home")
        onTapped: Pages.show("home_layout")

        Rectangle { anchors.fill: parent; z: -1; visible: home.immersive; radius: 24; color: "#61000000" }
    }

    Loader {
        id: panel
        x: screen.inset
        y: greeting.y + greeting.height + 14
        width: screen.width - 2 * x
        height: active ? Math.max(170, Math.min(340, Math.round((0.19 + 0.11 * Ui.textScale) * screen.Window.height))) : 0
        active: home.immersive
        sourceComponent: ImmersiveHomePanel {
            scope: immersive
            headroom: panel.y - 24
            onLiveWanted: screen.sectionRequested("live")
        }
    }

    HomeRowList {
        id: rows
        y: panel.y + panel.height + (panel.active ? 4 : 0)
        width: screen.width
        height: screen.height - y
        section: home
        inset: screen.inset
        pinned: home.immersive
    }

    SeasonalParticles { anchors.fill: parent }

    BackToTop {
        anchors { right: parent.right; bottom: parent.bottom; margins: 26 }
        view: rows
    }

    // Last, so that it outlives the rows, which would otherwise read from nothing as they go.
    HomeSection {
        id: home
        onSectionWanted: name => screen.sectionRequested(name)
    }
}
