import QtQuick
import Tavlo.Onboarding
import Tavlo.Ui

/// Shown while a source is opened for the first time. It never closes itself: it is the root,
/// and the settings may lie above it. The gates exchange it when `prep` is done.
Page {
    id: page

    required property string sourceId

    color: C.isLight ? C.bg : "#070C18"
    onClosed: prep.stop()
    Component.onCompleted: prep.start(sourceId)

    SourcePrep { id: prep }

    CentredColumn {
        anchors.fill: parent
        columnWidth: Math.min(Ui.px(560), page.width - 48)

        ornament: TavloLogo { anchors.horizontalCenter: parent.horizontalCenter; size: 46 }

        CentredText {
            topPadding: 24
            text: prep.title
            size: 28
            weight: 800
            lines: 2
        }
        CentredText {
            anchors.horizontalCenter: parent.horizontalCenter
            width: Math.min(Ui.px(400), parent.width)
            topPadding: 10
            bottomPadding: 28
            text: prep.explanation
            leading: 1.45
            color: C.muted
        }

        Column {
            id: lines
            width: parent.width
            visible: !prep.failed
            bottomPadding: 28

            Repeater {
                model: prep.rows
                PrepLine { width: lines.width }
            }
        }

        // The room of the buttons is kept from the start, so that nothing moves when they come.
        Item {
            width: parent.width
            height: Ui.px(44)

            Row {
                anchors.centerIn: parent
                spacing: 12

                TButton {
                    id: retry
                    style: TButton.Neutral
                    visible: prep.failed
                    text: I18n.l("Réessayer", "Retry")
                    primary: true
                    verticalPadding: 12
                    onVisibleChanged: if (visible) take()
                    onTapped: prep.retry()
                }
                TButton {
                    style: TButton.Neutral
                    visible: prep.failed || prep.slow
                    text: I18n.l("Continuer quand même", "Continue anyway")
                    verticalPadding: 12
                    opacity: visible ? 1 : 0
                    onTapped: prep.skip()

                    Behavior on opacity { NumberAnimation { duration: Perf.anim(300) } }
                }
            }
        }
    }
}
