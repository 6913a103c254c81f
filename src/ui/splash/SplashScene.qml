pragma ComponentBehavior: Bound

import QtQuick
import Tavlo.Ui

/// The picture of the splash at one moment of its intro.
Shade {
    id: scene

    /// Both from 0 to 1.
    required property real intro
    required property real progress

    readonly property real fadeIn: 1 - Math.pow(1 - share(intro / 0.55), 2)
    /// How far the light has come across the mark and across the name.
    readonly property real sweep: 1.12 * easeInOut(share(intro / 0.7))
    readonly property real shimmer: 3 * share((intro - 0.25) / 0.6) - 0.9

    function share(value: real): real { return Math.max(0, Math.min(value, 1)) }
    function easeInOut(t: real): real { return t < 0.5 ? 4 * t * t * t : 1 - 4 * Math.pow(1 - t, 3) }

    component Blob: Shade {
        height: width
        from: Qt.point(0.5, 0.5)
        reach: 0.5
    }

    from: Qt.point(0.5, 0.5)
    reach: 1.1
    colors: [C.bg2, C.bg]

    Blob {
        x: -80
        y: -120
        width: 420
        opacity: scene.fadeIn
        colors: [C.alpha(C.accent, 0.16), "transparent"]
    }

    Blob {
        x: scene.width - width + 60
        y: scene.height - height + 140
        width: 460
        opacity: scene.fadeIn
        colors: [C.alpha("#7E57C2", 0.14), "transparent"]
    }

    Column {
        anchors.centerIn: parent
        opacity: scene.fadeIn

        Item {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 176
            height: 176
            scale: 1 - 0.08 * Math.pow(1 - scene.intro, 3)

            Glow {
                anchors.fill: parent
                radius: 88
                blur: 90
                spread: 8
                solid: true
                color: C.alpha(C.accent, 0.22)
            }

            // The mark comes in from the left with a soft edge: faint copies, each cut a little
            // earlier than the one before, and then a solid one.
            Repeater {
                model: 5

                Item {
                    required property int index

                    x: 26
                    y: 26
                    width: 124 * scene.share(scene.sweep - 0.03 * index)
                    height: 124
                    visible: index === 4 || scene.intro < 0.7
                    opacity: 1 / (5 - index)
                    clip: true

                    TavloLogo { size: 124 }
                }
            }
        }

        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            topPadding: 26
            bottomPadding: 30
            spacing: 12

            Repeater {
                model: 5

                TText {
                    required property int index

                    text: "TAVLO".charAt(index)
                    size: 28
                    weight: 900
                    opacity: Motion.rich ? 1 - 0.15 * scene.share(Math.abs(index / 4 - scene.shimmer) / 0.3) : 1
                }
            }
        }

        Rectangle {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 170
            height: 3.5
            radius: 2
            color: C.alpha(C.text, 0.12)

            Shade {
                width: parent.width * scene.progress
                height: parent.height
                radius: 2
                from: Qt.point(0, 0)
                to: Qt.point(1, 0)
                colors: [C.accent, C.accent3]
            }
        }
    }
}
