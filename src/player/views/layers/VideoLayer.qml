import QtQuick
import Tavlo.Backdrop
import Tavlo.Playback
import Tavlo.Player
import Tavlo.Ui

/// The picture in the chosen shape. It steps back for the cards that stand beside it.
Item {
    id: shape

    required property PlayerSession session

    readonly property int _mode: session.pictureMode
    readonly property bool _wide: _mode === PlayerSession.Wide
    readonly property int _card: Perf.reduced ? EndCards.None : session.cards.card
    property real _share: _card === EndCards.Next ? 0.58 : _card === EndCards.FilmDone && Responsive.isWide ? 0.46 : 1

    Behavior on _share { NumberAnimation { duration: 460; easing.type: Easing.InOutCubic } }

    Loader {
        anchors.fill: parent
        active: shape._share < 1
        sourceComponent: Item {
            Wash { anchors.fill: parent; cover: shape.session.info.cover; name: shape.session.info.name }
            Shade {
                anchors.fill: parent
                from: Qt.point(0, 0.5)
                to: Qt.point(1, 0.5)
                colors: [C.alpha("black", 0.55), C.alpha("black", 0.9)]
            }
        }
    }

    PlaybackVideo {
        anchors.centerIn: parent
        anchors.horizontalCenterOffset: -0.43 * shape.width * (1 - shape._share)
        width: shape._wide ? Math.min(shape.width, shape.height * 16 / 9) : shape.width
        height: shape._wide ? width * 9 / 16 : shape.height
        scale: shape._share
        engine: shape.session.playback.engine
        fit: shape._mode === PlayerSession.Fit ? PlaybackVideo.Contain
           : shape._mode === PlayerSession.Stretch ? PlaybackVideo.Fill : PlaybackVideo.Cover
    }
}
