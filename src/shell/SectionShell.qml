import QtQuick
import Tavlo.Ambience
import Tavlo.Backdrop
import Tavlo.Shell
import Tavlo.Ui

/// The frame of the sections: the active one, and around it the bar of the current layout.
Page {
    id: page

    property alias startSection: shell.startSection

    readonly property int layout: shell.bar.layout
    readonly property bool capsule: layout === NavBar.Capsule
    readonly property bool phone: layout === NavBar.Phone
    readonly property NavRegion bar: barLoader.item as NavRegion

    /// Puts the focus on the active section's item; where the bar has none, into the section.
    function anchor() {
        if (!FocusNav.give(bar.entry))
            shell.focusContent()
    }

    function _launch() {
        anchor()
        if (shell.section)
            shell.section.launched()
        shell.goOn()
    }

    closesOnBack: false
    onBack: shell.handleBack()
    Keys.onPressed: event => {
        event.accepted = !event.isAutoRepeat
                         && (shell.section?.handleKey(event.key) || shell.handleColorKey(event.key))
    }
    Component.onCompleted: Qt.callLater(_launch)

    Shell {
        id: shell
        stage: stage
        onAnchorRequested: page.anchor()
        onExitRequested: page.Window.window.close()
        onSwitched: direction => {
            if (Perf.reduced)
                return
            stage.direction = direction
            slide.restart()
        }
    }

    Item {
        id: ground
        anchors.fill: parent
        visible: page.capsule

        Shade {
            anchors.fill: parent
            colors: [C.over(C.alpha(C.accent, 0.09), C.bg), C.bg]
            from: Qt.point(0.5, -0.2)
            reach: 1.1
        }
        AuroraBackground {
            anchors.fill: parent
            visible: !picture.covers && !shell.section?.backdrop
        }
        Loader {
            anchors.fill: parent
            visible: !picture.covers
            sourceComponent: page.capsule ? shell.section?.backdrop ?? null : null
        }
        ImmersiveShellBackdrop {
            id: picture
            anchors.fill: parent
            section: page.capsule ? shell.section : null
        }
    }

    FocusRegion {
        id: content
        x: page.capsule || page.phone ? 0 : barLoader.width
        y: page.capsule ? barLoader.height : header.height
        width: page.width - x
        height: page.height - y - (page.phone ? barLoader.height : 0)
        leftBy: FocusRegion.Left | FocusRegion.Down

        // From the top row to the section's own item, whatever lies straight above.
        Keys.onUpPressed: event => {
            if (!FocusNav.move(content, event.key) && !page.phone)
                FocusNav.give(page.bar)
        }

        Item {
            id: stage

            property int direction: 0
            property real arrived: 1

            anchors.fill: parent
            opacity: 0.35 + 0.65 * arrived
            transform: Translate { y: (1 - stage.arrived) * 16 * stage.direction }

            NumberAnimation {
                id: slide
                target: stage
                property: "arrived"
                from: 0
                to: 1
                duration: 280
                easing.type: Easing.OutCubic
            }
        }
    }

    Loader {
        id: header
        x: content.x
        width: content.width
        active: !page.capsule
        sourceComponent: TitleBar { bar: shell.bar; phone: page.phone }
    }

    Vignette {
        anchors.fill: parent
        visible: page.capsule && !Perf.reduced
    }
    Item {
        anchors.fill: parent
        visible: page.capsule || page.phone

        FilmGrain { anchors.fill: parent }
    }

    Loader {
        id: barLoader
        y: page.phone ? page.height - height : 0
        sourceComponent: page.capsule ? capsuleBar : page.phone ? phoneBar : sideBar
    }
    Component {
        id: capsuleBar
        CapsuleBar { width: page.width; navigator: shell; backdrop: ground }
    }
    Component {
        id: sideBar
        SideBar { height: page.height; navigator: shell; wide: page.layout === NavBar.SideBar }
    }
    Component {
        id: phoneBar
        PhoneBar { width: page.width; navigator: shell }
    }

    DownloadChip {
        anchors.right: content.right
        anchors.bottom: content.bottom
        anchors.rightMargin: 18
        anchors.bottomMargin: page.phone ? 14 : 22
    }

    ScreensaverGuard { anchors.fill: parent; covered: page.covered || page.phone }
}
