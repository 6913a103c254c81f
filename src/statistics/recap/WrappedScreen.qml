import QtQml.Models
import QtQuick
import Tavlo.Statistics
import Tavlo.Ui

/// The page "wrapped": the year in six slides. It is dark in either mode.
Page {
    id: page

    readonly property bool _isEmpty: recap.sessions === 0
    /// Not where nothing that was watched may be named.
    readonly property bool _hasTop: recap.champion !== ""
    readonly property bool _atEnd: pager.currentIndex === pager.count - 1
    readonly property color _soft: C.alpha("white", 0.72)
    readonly property color _bright: C.mix(C.accent, "white", 0.5)

    component Lead: TText { size: 28; weight: 600; color: C.alpha("white", 0.85) }
    component Huge: TText { width: Math.min(implicitWidth, 1000); size: 60; weight: 900; tracking: -1; color: "white" }
    component Note: TText { size: 20; color: C.alpha("white", 0.72) }

    color: "#090D16"

    on_HasTopChanged: _placeTop()
    Component.onCompleted: _placeTop()

    function _placeTop() {
        const place = top.ObjectModel.index
        if (_hasTop && place < 0)
            slides.insert(2, top)
        else if (!_hasTop && place >= 0)
            slides.remove(place)
    }

    YearlyRecap { id: recap }
    Note {
        anchors.centerIn: parent
        width: Math.min(560, page.width - 60)
        visible: page._isEmpty
        horizontalAlignment: Text.AlignHCenter
        lines: 0
        text: I18n.l("Pas encore assez d'historique cette année — regarde quelques titres et reviens !",
                     "Not enough history this year yet — watch a few titles and come back!")
    }

    ListView {
        id: pager
        anchors.fill: parent
        visible: !page._isEmpty
        orientation: ListView.Horizontal
        snapMode: ListView.SnapOneItem
        highlightRangeMode: ListView.StrictlyEnforceRange
        highlightMoveDuration: Perf.anim(320)
        highlightMoveVelocity: -1
        boundsBehavior: Flickable.StopAtBounds
        keyNavigationEnabled: false

        model: ObjectModel {
            id: slides

            RecapSlide {
                tint: C.alpha(C.accent, 0.5)

                TText { text: "🎁"; size: 88 }
                TText { text: "Tavlo Wrapped"; size: 18; weight: 700; tracking: 4; color: page._bright }
                Huge {
                    text: recap.name ? I18n.l("%2, ton année %1", "%2's year %1").arg(recap.year).arg(recap.name)
                                     : I18n.l("Ton année %1", "Your year %1").arg(recap.year)
                }
                Note { text: I18n.l("Prêt ? C'est parti.", "Ready? Let's go.") }
            }
            RecapSlide {
                tint: C.alpha("#7E57C2", 0.45)

                Lead { text: I18n.l("Cette année tu as regardé", "This year you watched") }
                Huge { text: `${recap.hours} h`; size: 150; tracking: -4 }
                Note {
                    text: I18n.counted(recap.sessions, I18n.l("%1 session", "%1 session"),
                                       I18n.l("%1 sessions", "%1 sessions"))
                          + " · " + recap.finishedTitles
                }
            }
            RecapSlide {
                id: top
                tint: C.alpha("#F472B6", 0.4)

                Lead { text: I18n.l("Ton top de l'année", "Your top of the year") }
                Row {
                    spacing: 14
                    topPadding: 10
                    bottomPadding: 10

                    Repeater {
                        model: recap.topCovers

                        Rectangle {
                            id: cover

                            required property int index
                            required property string modelData

                            width: 160
                            height: 240
                            radius: 12
                            color: C.alpha("white", 0.1)

                            Huge { anchors.centerIn: parent; visible: !picture.ready; text: cover.index + 1 }
                            NetImage { id: picture; anchors.fill: parent; url: cover.modelData; pictureWidth: 200; radius: cover.radius }
                        }
                    }
                }
                Huge { text: `1. ${recap.champion}`; size: 34; weight: 800; tracking: 0 }
                Note { text: I18n.l("%1 h dessus — respect.", "%1 h on it — respect.").arg(recap.championHours) }
            }
            RecapSlide {
                tint: C.alpha("#FBBF24", 0.35)

                Huge { text: I18n.l("Tes records", "Your records"); size: 48 }
                Column {
                    topPadding: 16
                    spacing: 24

                    Repeater {
                        model: recap.records

                        Row {
                            id: record

                            required property var modelData

                            TText { anchors.verticalCenter: parent.verticalCenter; width: Ui.px(64); text: record.modelData.icon; size: 36 }
                            Note { anchors.verticalCenter: parent.verticalCenter; text: I18n.l("%1 : ", "%1: ").arg(record.modelData.caption); size: 26 }
                            Lead { anchors.verticalCenter: parent.verticalCenter; text: record.modelData.value; weight: 800; color: "white" }
                        }
                    }
                }
            }
            RecapSlide {
                tint: C.alpha("#38BDF8", 0.4)

                Lead { text: I18n.l("Ton cœur balance…", "Your heart says…") }
                Huge { text: recap.filmShare < 50 ? I18n.l("Team Séries", "Team Series") : I18n.l("Team Films", "Team Movies"); size: 84 }
                ProgressBar { width: 640; height: 12; value: recap.filmShare / 100; fill: "#38BDF8"; color: "#818CF8" }
                Note { text: I18n.l("%1 % films · %2 % séries", "%1% movies · %2% series").arg(recap.filmShare).arg(100 - recap.filmShare) }
            }
            RecapSlide {
                tint: C.alpha(C.accent, 0.55)

                Rectangle {
                    width: Ui.px(460)
                    height: summary.height + 64
                    radius: 20
                    color: C.alpha("black", 0.45)
                    border.color: C.accent

                    Grid {
                        id: summary
                        anchors.centerIn: parent
                        columns: 1
                        spacing: 18
                        horizontalItemAlignment: Grid.AlignHCenter

                        TText { text: `Tavlo Wrapped ${recap.year}`; size: 15; weight: 700; tracking: 2; color: page._bright }
                        Huge { width: Math.min(implicitWidth, Ui.px(410)); visible: text !== ""; text: recap.name; size: 44 }
                        Row {
                            spacing: 44

                            Repeater {
                                model: recap.totals
                                BigNumber { ink: "white"; captionInk: page._soft }
                            }
                        }
                        Note { width: Math.min(implicitWidth, Ui.px(410)); visible: text !== ""; text: recap.champion; size: 17 }
                    }
                }
                TButton {
                    style: TButton.OverPicture
                    primary: true
                    icon: "share"
                    text: I18n.l("Partager mon année", "Share my year")
                    onTapped: recap.share()
                }
            }
        }
    }

    Column {
        anchors.horizontalCenter: parent.horizontalCenter
        y: page.height - height - 18
        visible: !page._isEmpty
        spacing: 12

        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            spacing: 6

            Repeater {
                model: pager.count

                Rectangle {
                    required property int index

                    width: index === pager.currentIndex ? 22 : 8
                    height: 8
                    radius: 4
                    color: index === pager.currentIndex ? C.accent : C.alpha("white", 0.25)

                    Behavior on width { NumberAnimation { duration: Perf.anim(200) } }
                }
            }
        }
        TButton {
            anchors.horizontalCenter: parent.horizontalCenter
            style: TButton.OverPicture
            radius: 24
            horizontalPadding: 36
            autofocus: true
            text: page._atEnd ? I18n.l("Terminer", "Done") : I18n.l("Suivant", "Next")
            onTapped: page._atEnd ? page.close() : pager.incrementCurrentIndex()
            Keys.onLeftPressed: pager.decrementCurrentIndex()
            Keys.onRightPressed: pager.incrementCurrentIndex()
        }
    }
    IconButton {
        x: 16
        y: 16
        style: IconButton.OverPicture
        icon: "close"
        label: I18n.l("Fermer", "Close")
        onTapped: page.close()
    }
}
