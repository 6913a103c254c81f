import QtQuick
import Tavlo.Onboarding
import Tavlo.Ui

/// The frame of the first run: backdrop, progress, the current step, and the way back.
Page {
    id: page

    readonly property real columnWidth: Math.min(672, width - 48)

    onBack: firstRun.go(-1)

    OnboardingWizard { id: firstRun }

    Aurora { anchors.fill: parent }

    Column {
        id: header
        anchors.horizontalCenter: parent.horizontalCenter
        y: 36
        spacing: 8

        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            spacing: 6

            Repeater {
                model: firstRun.stepCount

                Rectangle {
                    required property int index

                    width: index === firstRun.position ? 26 : 8
                    height: 8
                    radius: 4
                    color: C.ink(index === firstRun.position ? 1 : index < firstRun.position ? 0.5 : 0.16)

                    Behavior on width { NumberAnimation { duration: Perf.anim(300) } }
                    Behavior on color { ColorAnimation { duration: Perf.anim(300) } }
                }
            }
        }
        TText {
            id: progress
            anchors.horizontalCenter: parent.horizontalCenter
            text: firstRun.progress
            size: 11.5
            weight: 700
            tracking: 0.4
            color: C.ink(0.55)

            Behavior on text {
                enabled: !Perf.reduced
                SequentialAnimation {
                    NumberAnimation { target: progress; property: "opacity"; to: 0; duration: 125 }
                    PropertyAction {}
                    NumberAnimation { target: progress; property: "opacity"; to: 1; duration: 125 }
                }
            }
        }
    }

    Step {
        step: OnboardingWizard.Welcome
        sourceComponent: WelcomeStep { wizard: firstRun; columnWidth: page.columnWidth }
    }
    Step {
        step: OnboardingWizard.Account
        sourceComponent: AccountStep { wizard: firstRun; columnWidth: page.columnWidth }
    }
    Step {
        step: OnboardingWizard.Profile
        sourceComponent: ProfileStep { profile: firstRun.profile; columnWidth: page.columnWidth }
    }
    Step {
        step: OnboardingWizard.Source
        sourceComponent: SourceStep { wizard: firstRun; columnWidth: page.columnWidth }
    }

    Column {
        anchors.centerIn: parent
        visible: firstRun.restoring
        spacing: 20

        Spinner { anchors.horizontalCenter: parent.horizontalCenter }
        TText { text: I18n.l("Récupération de ton compte…", "Restoring your account…"); size: 20 }
    }

    TButton {
        id: back
        style: TButton.Neutral
        x: (page.width - page.columnWidth) / 2
        y: page.height - 36 - height
        visible: firstRun.step !== OnboardingWizard.Welcome && !firstRun.restoring
        text: I18n.l("Retour", "Back")
        inert: firstRun.busy
        onTapped: firstRun.go(-1)
    }

    /// Rises in and fades out. Its content is a CentredColumn.
    component Step: Loader {
        id: loader

        required property int step
        readonly property bool shown: firstRun.step === step && !firstRun.restoring

        anchors { top: header.bottom; bottom: back.top; left: parent.left; right: parent.right }
        anchors.bottomMargin: step === OnboardingWizard.Welcome ? -back.height : 0
        active: false
        enabled: shown
        visible: shown || opacity > 0
        opacity: shown ? 1 : 0
        transform: Translate { y: 0.06 * loader.height * (1 - loader.opacity) }

        function follow() {
            active = visible
            const content = item as CentredColumn
            if (shown && content)
                content.begin()
        }

        onShownChanged: Qt.callLater(follow)
        onVisibleChanged: if (!shown) Qt.callLater(follow)
        Component.onCompleted: Qt.callLater(follow)

        Behavior on opacity {
            enabled: !Perf.reduced
            NumberAnimation { duration: 420; easing.type: Easing.OutCubic }
        }
    }
}
