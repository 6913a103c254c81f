import QtQuick
import Tavlo.Artwork
import Tavlo.Ui

/// The texts of the home's panel. They stand on its lower edge, and shrink when they are too many.
Column {
    id: words

    /// `label`, `title`, `logo`, `pending`, `facts` and `overview`.
    required property var content

    readonly property real _room: parent?.height ?? 0
    readonly property bool _hasLogo: content.logo !== "" && logo.ready

    y: _room - height
    width: parent?.width ?? 0
    scale: Math.min(1, _room / Math.max(height, 1))
    transformOrigin: Item.BottomLeft

    TText {
        visible: text !== ""
        bottomPadding: 6
        text: words.content.label
        size: 12.5
        weight: 800
        tracking: 2
        color: C.accent3
    }

    Item {
        // What the other texts leave of the panel: the logo gives way before they shrink.
        readonly property real spare: words._room - (words.content.label ? Ui.px(16) + 6 : 0)
                                      - (words.content.facts.length > 0 ? facts.height : 0)
                                      - (overview.text !== "" ? overview.height : 0)

        width: words.width
        height: words.content.pending || words._hasLogo ? Math.max(48, Math.min(96, spare)) : title.height

        TText {
            id: title
            width: words.width
            visible: !words.content.pending && !words._hasLogo
            text: words.content.title
            size: 40
            weight: 800
            leading: 1.05
            tracking: -0.5
            lines: parent.spare >= Ui.px(92) ? 2 : 1
            fontSizeMode: lines === 1 ? Text.HorizontalFit : Text.FixedSize
            minimumPixelSize: Ui.px(26)
            color: C.isLight ? C.text : "white"
        }
        PictureView {
            id: logo
            width: Math.min(420, words.width)
            height: parent.height
            source: words.content.logo
            pictureWidth: LogoArt.width
            whole: true
            alignment: Qt.point(0, 1)
            Accessible.name: words.content.title
        }
    }

    Row {
        id: facts

        visible: words.content.facts.length > 0
        width: words.width
        topPadding: 10
        clip: implicitWidth > width

        Repeater {
            model: words.content.facts

            Row {
                id: fact

                required property int index
                required property string modelData
                readonly property bool isRating: modelData.startsWith("★ ")

                Fact { visible: fact.index > 0; text: "  ·  " }
                Icon {
                    anchors.verticalCenter: parent.verticalCenter
                    visible: fact.isRating
                    name: fact.isRating ? "star" : ""
                    filled: true
                    size: 16
                    color: C.accent3
                }
                Fact { text: fact.isRating ? fact.modelData.slice(1) : fact.modelData }
            }
        }
    }

    TText {
        id: overview
        width: words.width
        visible: text !== ""
        topPadding: 8
        text: words.content.overview
        size: 15
        leading: 1.45
        lines: words._room >= Ui.px(150) ? 2 : 1 // the title comes first
        color: C.isLight ? C.body : "#E0E0E6"
    }

    component Fact: TText {
        size: 14.5
        weight: 600
        color: C.isLight ? C.muted : "#B3FFFFFF"
    }
}
