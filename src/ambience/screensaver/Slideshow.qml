pragma ComponentBehavior: Bound

import QtQuick
import Tavlo.Ambience
import Tavlo.Backdrop
import Tavlo.Ui

/// The screensaver's picture, with the time and the film's title.
Rectangle {
    id: slides

    required property Screensaver show

    color: "black"

    MinuteClock { id: clock; running: true }

    KenBurns {
        anchors.fill: parent

        CrossFade {
            anchors.fill: parent
            key: slides.show.poster
            content: key
            duration: 1200
            opaque: true
            delegate: NetImage {
                required property var content

                anchors.fill: parent
                url: content
                pictureWidth: slides.show.pictureWidth
            }
        }
    }

    Shade {
        y: parent.height / 2
        width: parent.width
        height: parent.height / 2
        colors: ["transparent", "#B3000000"]
    }

    Column {
        id: time
        anchors.right: parent.right
        anchors.bottom: parent.bottom
        anchors.rightMargin: 40
        anchors.bottomMargin: 30
        spacing: 4

        Caption { anchors.right: parent.right; text: clock.time; size: 58; weight: 900; leading: 1 }
        Caption { anchors.right: parent.right; text: clock.day; size: 17; weight: 600; opacity: 0.7 }
    }

    Column {
        anchors.left: parent.left
        anchors.right: time.left
        anchors.bottom: parent.bottom
        anchors.margins: 40
        anchors.bottomMargin: 34
        spacing: 8

        Caption { text: "TAVLO"; weight: 800; tracking: 6; opacity: 0.54 }
        Caption { width: parent.width; text: slides.show.title; size: 22; weight: 700 }
    }

    component Caption: TText {
        color: "white"
        style: Text.Raised
        styleColor: "#66000000"
    }
}
