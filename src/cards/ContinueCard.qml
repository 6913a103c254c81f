import QtQuick
import Tavlo.Artwork
import Tavlo.Backdrop
import Tavlo.Cards
import Tavlo.Ui

/// The wide card of something that was begun: picture with progress, title, and what is left.
/// Give it a width; its frame of 3 hangs outside the picture.
Item {
    id: root

    /// A `ContinueEntry`.
    property var card
    /// A button for the mouse beside the title; the remote holds OK.
    property bool showOptions: false
    property alias autofocus: tile.autofocus

    signal tapped()
    signal options()
    /// The focus, or the mouse, has come to it.
    signal previewed()

    width: 245
    implicitHeight: tile.height + 6 + Ui.px(40)
    z: tile.z

    TitleInfo { id: info; item: root.card.item }

    TFocus {
        id: tile

        width: root.width
        height: (width - 6) * 9 / 16 + 6
        label: root.card.title
        debugLabel: "continue-card"
        radius: 10
        focusScale: 1.05
        onTapped: root.tapped()
        onMenu: root.options()
        onHoveredChanged: if (hovered) root.previewed()
        onActiveFocusChanged: if (activeFocus) root.previewed()

        NetImage {
            id: picture

            anchors.fill: parent
            anchors.margins: 3
            url: info.backdrop
            pictureWidth: 360
            radius: 8
            // The cover is stored, and there long before the backend has answered.
            placeholder: cover
            fallback: cover

            Component {
                id: cover
                AutoPoster { item: root.card.item; pictureWidth: 240; radius: 8; alignment: Qt.point(0.5, 0.4) }
            }

            Loader {
                anchors.fill: parent
                // A cover and a plate tell the title themselves.
                active: info.logo !== "" && picture.ready

                sourceComponent: Shade {
                    radius: 8
                    colors: ["#B3000000", "transparent"]
                    from: Qt.point(0, 1)
                    to: Qt.point(0.5, 0.5)

                    PictureView {
                        x: 10
                        y: picture.height - height - 12
                        width: 150
                        height: 42
                        source: info.logo
                        pictureWidth: LogoArt.width
                        whole: true
                        alignment: Qt.point(0, 1)
                    }
                }
            }

            // The bar is the foot of a box as round as the picture.
            Item {
                y: picture.height - height
                width: picture.width
                height: 4
                clip: true

                Shade {
                    y: parent.height - height
                    width: parent.width
                    height: 16
                    radius: 8
                    from: Qt.point(0, 0.5)
                    to: Qt.point(1, 0.5)
                    colors: [C.accent, C.accent, "#8A000000", "#8A000000"]
                    stops: [0, root.card.progress, root.card.progress, 1]
                }
            }

            Loader {
                x: 6
                y: 6
                active: root.card.sourceLabel !== ""
                sourceComponent: SourceChip { label: root.card.sourceLabel }
            }
            Loader {
                x: picture.width - width - 6
                y: 6
                active: root.card.newEpisode
                sourceComponent: NewEpisodeBadge {}
            }
        }
    }

    FocusMarquee {
        id: title
        z: 3 // above the shadow of the focused picture
        x: 3
        y: tile.height + 9
        width: root.width - 6 - (root.showOptions ? 28 : 0)
        text: tile.label
        size: 12.5
        active: tile.activeFocus
    }
    IconButton {
        x: root.width - width - 3
        y: tile.height + 6
        width: 28
        height: 22
        visible: root.showOptions
        focusable: false
        icon: "more_horiz"
        iconSize: 18
        label: I18n.l("Options", "Options")
        onTapped: root.options()
    }
    TText {
        x: 3
        y: title.y + title.height + 3
        z: 3
        width: root.width - 6
        text: root.card.line
        size: 11
        weight: 600
        color: C.accent2
    }
}
