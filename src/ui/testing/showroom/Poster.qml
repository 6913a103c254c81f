import QtQuick
import Tavlo.Ui

/// A poster with a quick menu. Without a cover it paints itself from its number.
TFocus {
    id: poster

    required property int number
    required property string title
    required property string cover

    readonly property real _hue: number * 0.137 % 1

    label: title
    debugLabel: "poster-card"
    radius: 8
    focusScale: 1.06
    onTapped: Pages.show("toast", { text: title, icon: "play_arrow-fill" })
    onMenu: Pages.show("sheet", { sheet: { title: title, rows: [
        { code: "play", icon: "play_arrow-fill", text: I18n.l("Lire", "Play") },
        { code: "like", icon: "favorite", text: I18n.l("Ajouter aux favoris", "Add to favorites") },
        { info: true, icon: "history", text: "Replay", subtitle: "7 × 24 h" },
        { code: "hide", icon: "visibility_off", text: I18n.l("Masquer", "Hide"), danger: true }
    ] } })

    HoverTilt {
        anchors.fill: parent

        Rectangle {
            anchors.fill: parent
            visible: !picture.ready
            radius: poster.radius
            gradient: Gradient {
                GradientStop { position: 0; color: Qt.hsla(poster._hue, 0.5, 0.46, 1) }
                GradientStop { position: 1; color: Qt.hsla((poster._hue + 0.1) % 1, 0.6, 0.12, 1) }
            }

            Rectangle {
                x: (parent.width - width) * (0.2 + poster.number * 0.31 % 0.6)
                y: parent.height * (0.14 + poster.number * 0.17 % 0.2)
                width: Math.min(parent.width, parent.height) * 0.42
                height: width
                radius: width / 2
                color: Qt.hsla((poster._hue + 0.93) % 1, 0.8, 0.82, 0.8)
            }
        }
        NetImage {
            id: picture
            anchors.fill: parent
            visible: poster.cover !== ""
            url: poster.cover
            pictureWidth: 160
            radius: poster.radius
        }
        SourceChip { x: 6; y: 6; visible: poster.number % 5 === 1; label: "Lakehouse Television" }
        FocusMarquee {
            x: 12
            y: parent.height - height - 12
            width: parent.width - 24
            text: poster.title
            size: 16
            weight: 700
            color: "white"
            active: poster.activeFocus
        }
    }
}
