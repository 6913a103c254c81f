import QtQuick
import Tavlo.Discover
import Tavlo.Ui

/// The page "tonight_tv".
Page {
    id: page

    TonightTv { id: tonight }
    AmbientGround { anchors.fill: parent }
    ScreenTitle {
        id: title

        x: list.x + list.gutter - 12
        text: I18n.l("Ce soir à la TV", "Tonight on TV")
        autofocus: tonight.message !== ""
        onBack: page.goBack()
    }
    Spinner { anchors.centerIn: parent; visible: tonight.loading }
    EmptyState { anchors.centerIn: parent; visible: tonight.message !== ""; icon: "bedtime"; title: tonight.message }
    TScroll {
        id: list

        anchors { top: title.bottom; topMargin: 8; bottom: parent.bottom; horizontalCenter: parent.horizontalCenter }
        width: Math.min(Ui.px(920), page.width - 16)
        gutter: 16
        fade: 40
        visible: tonight.programs.count > 0

        FocusRegion {
            width: list.rowWidth
            height: column.height
            snapToTop: true

            Column {
                id: column

                width: parent.width
                spacing: 10

                Rectangle {
                    width: column.width
                    // As high while it waits as it mostly is afterwards: the rows stay where they are.
                    height: Math.max(Ui.px(44), digest.height) + 32
                    visible: tonight.digestLoading || tonight.digest !== ""
                    radius: 14
                    color: C.over(C.alpha(C.accent, 0.1), C.card)
                    border.color: C.alpha(C.accent, 0.3)

                    Spinner { x: 20; anchors.verticalCenter: parent.verticalCenter; size: 20; visible: tonight.digestLoading }
                    TText { x: 18; anchors.verticalCenter: parent.verticalCenter; visible: !tonight.digestLoading; text: "✨"; size: 18 }
                    TText {
                        id: digest

                        anchors { left: parent.left; right: parent.right; leftMargin: 56; rightMargin: 20; verticalCenter: parent.verticalCenter }
                        text: tonight.digestLoading ? I18n.l("Je regarde le programme…", "Reading the schedule…") : tonight.digest
                        size: 16
                        leading: 1.38
                        lines: 7
                        color: tonight.digestLoading ? C.muted : C.body
                    }
                }
                TButton {
                    visible: tonight.offersDigest
                    icon: "wand_stars"
                    text: I18n.l("Résumer la soirée avec l’IA", "Sum up the evening with AI")
                    onTapped: tonight.summarize()
                }
                Repeater {
                    model: tonight.programs

                    TonightRow {
                        required property int index

                        width: column.width
                        autofocus: index === 0
                        onTapped: tonight.watch(index)
                        onBellTapped: tonight.toggleReminder(index)
                    }
                }
            }
        }
    }
}
