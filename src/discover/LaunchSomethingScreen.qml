import QtQuick
import Tavlo.Backdrop
import Tavlo.Cards
import Tavlo.Discover
import Tavlo.Ui

/// The page "surprise": one title, which starts unless the user says "not this" in time.
Page {
    id: page

    property alias picks: picker.picks

    readonly property bool _stacked: width < 760

    ImmersiveBackdrop { anchors.fill: parent; url: info.backdrop; cover: info.about.cover; name: info.about.cardTitle }
    Rectangle { anchors.fill: parent; color: C.veil(0.5) }

    Grid {
        anchors.centerIn: parent
        columns: page._stacked ? 1 : 2
        spacing: page._stacked ? 24 : 48
        verticalItemAlignment: Grid.AlignVCenter

        Item {
            width: height / 1.5
            height: Math.round(page.height * (page._stacked ? 0.36 : 0.56))

            Glow { anchors.fill: parent; radius: 14; blur: 40; offsetY: 16; color: C.alpha("black", 0.45) }
            AutoPoster { anchors.fill: parent; item: picker.item; pictureWidth: 320; radius: 14 }
        }

        Column {
            id: words

            width: Math.min(Ui.px(520), page._stacked ? page.width - 48 : page.width / 2)
            spacing: 12

            TText {
                text: I18n.l("Lance un truc", "Just play something").toUpperCase()
                size: 13
                weight: 800
                tracking: 2
                color: C.accent3
            }
            TText { width: words.width; text: picker.title; size: 40; weight: 800; leading: 1.05; tracking: -0.5; lines: 3 }
            TText { width: words.width; text: picker.reason; size: 17; lines: 2; color: C.body }

            TText {
                topPadding: 16
                text: I18n.l("Lecture dans %1 s", "Playing in %1 s").arg(picker.secondsLeft)
                size: 15
                weight: 600
                color: C.muted
            }
            ProgressBar {
                width: buttons.width
                value: picker.shareLeft
                Behavior on value { NumberAnimation { duration: Perf.anim(250) } }
            }

            Row {
                id: buttons

                topPadding: 10
                spacing: 12

                TButton {
                    text: I18n.l("Lecture", "Play")
                    icon: "play_arrow-fill"
                    color: C.accent
                    autofocus: true
                    onTapped: picker.launch()
                }
                TButton { text: I18n.l("Pas ça", "Not this"); icon: "casino"; onTapped: picker.pass() }
            }
        }
    }

    UiActivity { id: activity }
    TitleInfo { id: info; keepStale: true; item: picker.item }
    LaunchPicker {
        id: picker
        counting: activity.active && page.isOpen && !page.covered
        onDecided: place => page.close(place)
    }
}
