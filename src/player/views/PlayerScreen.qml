import QtQuick
import Tavlo.Playback
import Tavlo.Player
import Tavlo.Ui

/// The player: the picture, and one layer over it for each thing there is to tell.
Page {
    id: page

    property alias request: controller.request
    readonly property alias player: controller

    readonly property PlayerSession session: player.session
    readonly property Playback playback: session.playback
    readonly property bool mini: player.window.miniMode
    readonly property bool controlsShown: session.controls.visible && !mini
                                          && !session.party.chat.isOpen
    readonly property bool opening: session.info.hasCurtain && !session.playback.openedOnce
                                    && !session.playback.failed
    /// What the layers at the bottom leave free for the controls.
    property real controlsRoom: controlsShown ? controls.bottomHeight : 0

    color: "black"
    roomBelowToast: subtitles.visible && session.tracks.subtitled ? subtitles.linesHeight : controlsRoom
    closesOnBack: false
    seeksTile: controlsShown || playback.failed || playback.steadyWait.active
               || session.zapping.miniGuideOpen || session.cards.isUp

    onBack: player.handleKey(Qt.Key_Back)
    onControlsShownChanged: if (!controlsShown) skipButton.leads ? skipButton.take() : dropFocus()
    Keys.onPressed: event => {
        event.accepted = player.handleKey(event.key, event.modifiers, event.isAutoRepeat)
    }

    Behavior on controlsRoom {
        NumberAnimation { duration: Motion.guide(260); easing.type: Easing.OutCubic }
    }

    PointerLayer { anchors.fill: parent; session: page.session; showsCursor: page.seeksTile }
    VideoLayer { anchors.fill: parent; session: page.session }
    Loader {
        anchors.fill: parent
        active: page.playback.engine.soundOnly && !page.session.pause.shown
                && !page.session.cards.isUp
        sourceComponent: SoundLayer { session: page.session }
    }
    OpeningBackdrop { anchors.fill: parent; session: page.session }

    Loader {
        anchors.fill: parent
        active: page.opening
        sourceComponent: OpeningCurtain { session: page.session; lift: page.controlsRoom }
    }
    Loader {
        anchors.fill: parent
        active: page.session.pause.shown && !page.covered && !page.mini && !page.opening
                && !page.session.cards.isUp
        sourceComponent: PauseScreen { session: page.session }
    }

    ControlsOverlay {
        id: controls
        anchors.fill: parent
        player: page.player
        shown: page.controlsShown
        shaded: !page.opening
    }
    SubtitleLayer {
        id: subtitles
        anchors.fill: parent
        visible: !page.session.cards.isUp
        playback: page.playback
        lift: page.controlsRoom
    }
    SkipButton {
        id: skipButton
        session: page.session
        allowed: !page.mini && !page.session.cards.isUp && !page.playback.steadyWait.active
        controlsShown: page.controlsShown
    }

    Loader {
        anchors.centerIn: parent
        active: page.playback.buffering && !page.opening && !page.playback.steadyWait.active
        sourceComponent: PlaybackLoading { playback: page.playback }
    }
    SeekBadge { seconds: page.session.seeking.badge }
    RecordingBadge {
        id: recordingBadge

        x: 56
        y: 44
        visible: text !== "" && !page.controlsShown && !page.mini
        text: page.session.recording.badge
    }
    CornerLayer { anchors.fill: parent; playback: page.playback; controlsShown: page.controlsShown }
    Loader {
        x: 56
        y: recordingBadge.visible ? 104 : 40
        active: page.playback.isLive
        visible: !page.mini && !page.controlsShown && page.session.zapping.label === ""
        sourceComponent: ScorePill {}
    }
    PartyLayer { anchors.fill: parent; visible: !page.mini; chat: page.session.party.chat }
    NoticeLayer { anchors.fill: parent; visible: !page.mini; player: page.player }

    Loader {
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom }
        active: page.session.zapping.miniGuideOpen
        sourceComponent: MiniGuide { session: page.session }
    }
    Loader {
        anchors.fill: parent
        active: page.playback.steadyWait.active
        sourceComponent: SteadyWaitPanel { steady: page.playback.steadyWait }
    }
    Loader {
        anchors.fill: parent
        active: page.mini
        sourceComponent: MiniOverlay { player: page.player }
    }
    EndCardLayer { player: page.player }
    Loader {
        anchors.fill: parent
        active: page.playback.failed
        sourceComponent: PlaybackError { player: page.player }
    }
    Loader {
        anchors.fill: parent
        active: page.playback.isLive
        sourceComponent: ZapLayer { session: page.session }
    }

    Rectangle { anchors.fill: parent; visible: page.player.veiled; color: "black" }

    Player { id: controller }
}
