import QtQuick
import Tavlo.Onboarding
import Tavlo.Ui

/// The page "app_tour": answers true when it was finished or skipped, false after BACK.
Page {
    id: page

    readonly property bool wide: stage.width >= 720

    color: "#070C18"
    closesOnBack: false
    onBack: tour.leave(false)
    Keys.onLeftPressed: event => event.accepted = !event.isAutoRepeat && tour.turn(-1)
    Keys.onRightPressed: event => event.accepted = !event.isAutoRepeat && tour.turn(1)
    // Left and right turn the slides, so these lead from one button to the other.
    Keys.onDownPressed: (skip.visible ? skip : next).take()
    Keys.onUpPressed: next.take()

    AppTour {
        id: tour
        onFinished: goesOn => page.close(goesOn)
    }

    Row {
        id: segments
        x: 28
        y: 18
        spacing: 6

        Segment { index: 0 }
        Segment { index: 1 }
        Segment { index: 2 }
    }

    Item {
        id: stage
        anchors { top: segments.bottom; bottom: buttons.top; margins: 16; horizontalCenter: parent.horizontalCenter }
        width: Math.min(page.width - (page.width >= 900 ? 128 : 56), 1400)

        Slide {
            index: 0
            title: I18n.l("Tout au même endroit", "Everything in one place")
            text: I18n.l("Tes films, séries et chaînes, avec « Reprendre » là où tu t'es arrêté.",
                         "Your movies, shows and channels, with “Continue watching” right where you left off.")
            HomeMock { anchors.fill: parent }
        }
        Slide {
            index: 1
            title: I18n.l("Chaque titre en détail", "Every title in detail")
            text: I18n.l("Résumé, qualité, langue, bande-annonce, et les épisodes d'une série d'un coup d'œil.",
                         "Synopsis, quality, language, trailer, and a show's episodes at a glance.")
            TitleMock { anchors.fill: parent }
        }
        Slide {
            index: 2
            title: I18n.l("Regarde sans attendre", "Watch without waiting")
            text: I18n.l("Chapitres, générique passé, épisode suivant déjà prêt : le lecteur s'occupe du reste.",
                         "Chapters, credits skipped, next episode already loaded: the player takes care of the rest.")
            PlayerMock { anchors.fill: parent }
        }
    }

    Row {
        id: buttons
        anchors { bottom: parent.bottom; bottomMargin: 36; horizontalCenter: parent.horizontalCenter }
        spacing: 12

        TButton {
            id: next
            style: TButton.OverPicture
            width: Math.max(140, implicitWidth)
            text: tour.onLast ? I18n.l("Commencer", "Get started") : I18n.l("Suivant", "Next")
            primary: true
            autofocus: true
            onTapped: tour.next()
        }
        TButton {
            id: skip
            style: TButton.OverPicture
            width: Math.max(140, implicitWidth)
            visible: !tour.onLast
            text: I18n.l("Passer", "Skip")
            onTapped: tour.leave(true)
        }
    }

    component Segment: ProgressBar {
        id: segment

        required property int index
        property real elapsed

        width: (page.width - 56 - 12) / 3
        color: C.alpha("white", 0.14)
        value: index < tour.slide ? 1 : index === tour.slide ? elapsed : 0

        NumberAnimation on elapsed { running: segment.index === tour.slide; from: 0; to: 1; duration: tour.slideMs }
    }

    component Slide: Item {
        id: slide

        required property int index
        property alias title: heading.text
        property alias text: sentence.text
        default property alias drawing: canvas.data

        readonly property real wordsRoom: page.wide ? 0 : words.height + 18

        anchors.fill: parent
        opacity: index === tour.slide ? 1 : 0
        visible: opacity > 0

        Behavior on opacity { NumberAnimation { duration: Perf.anim(350) } }

        Item {
            id: box
            x: page.wide ? parent.width - width : (parent.width - width) / 2
            y: (parent.height - height - slide.wordsRoom) / 2
            width: Math.min(page.wide ? 0.6 * (parent.width - 28) : parent.width,
                            (parent.height - slide.wordsRoom) * 16 / 9)
            height: width * 9 / 16

            Rectangle {
                anchors.centerIn: parent
                width: 480
                height: 270
                scale: box.width / width
                radius: 14
                color: "#0E1526"
                border.color: C.alpha("white", 0.12)

                Item { id: canvas; anchors.fill: parent; anchors.margins: 12 }
            }
        }
        Column {
            id: words
            y: page.wide ? (parent.height - height) / 2 : box.y + box.height + 18
            width: page.wide ? 0.4 * (parent.width - 28) - 16 : parent.width
            spacing: 12

            TText {
                id: heading
                width: parent.width
                horizontalAlignment: page.wide ? Text.AlignLeft : Text.AlignHCenter
                size: 30
                weight: 800
                lines: 0
                color: "white"
            }
            TText {
                id: sentence
                width: parent.width
                horizontalAlignment: heading.horizontalAlignment
                size: 17
                leading: 1.45
                lines: 0
                color: "#B6C0D4"
            }
        }
    }
}
