import QtQuick
import Tavlo.Playback
import Tavlo.Player
import Tavlo.Ui

/// The round buttons of the controls.
Row {
    id: row

    required property Player player

    readonly property PlayerSession session: player.session
    readonly property Playback playback: session.playback
    readonly property int step: session.seeking.step

    function take() { play.take() }

    spacing: 10

    component Control: ControlButton { session: row.session }

    Control {
        visible: !row.playback.isLive
        icon: row.step === 10 ? "replay_10" : row.step === 30 ? "replay_30" : "replay"
        label: I18n.l("Recul", "Seek back")
        allowRepeat: true
        onTapped: session.seeking.seek(-row.step)
        onRepeated: session.seeking.seek(-row.step, true)
    }
    Control {
        id: play

        primary: true
        autofocus: true
        icon: row.playback.transportPlaying ? "pause-fill" : "play_arrow-fill"
        label: I18n.l("Lecture", "Play")
        onTapped: row.playback.togglePlay()
    }
    Control {
        visible: !row.playback.isLive
        icon: row.step === 10 ? "forward_10" : row.step === 30 ? "forward_30" : "forward_media"
        label: I18n.l("Avance", "Seek forward")
        allowRepeat: true
        onTapped: session.seeking.seek(row.step)
        onRepeated: session.seeking.seek(row.step, true)
    }
    Control {
        visible: session.live.canStartOver
        icon: "restart_alt"
        label: I18n.l("Depuis le début", "Start over")
        onTapped: session.live.startOver()
    }
    Control {
        visible: row.playback.isLive
        icon: session.recording.running ? "stop_circle" : "fiber_manual_record-fill"
        label: session.recording.running ? I18n.l("Arrêter", "Stop") : I18n.l("Enregistrer", "Record")
        onTapped: session.recording.toggle()
    }
    Control {
        icon: "equalizer"
        label: I18n.l("Audio", "Audio")
        onTapped: row.player.showAudioMenu()
    }
    Control {
        visible: session.tracks.describable
        lit: session.tracks.described
        icon: "record_voice_over-fill"
        label: lit ? I18n.l("Audiodescription : oui", "Audio description: on")
                   : I18n.l("Audiodescription", "Audio description")
        onTapped: session.tracks.toggleAudioDescription()
    }
    Control {
        icon: "subtitles-fill"
        label: I18n.l("Sous-titres", "Subtitles")
        onTapped: row.player.showSubtitleMenu()
    }
    Control {
        readonly property int unread: session.party.chat.unread

        visible: session.party.active
        icon: "chat-fill"
        lit: unread > 0
        label: I18n.l("Chat", "Chat") + (unread > 0 ? ` (${unread})` : "")
        onTapped: session.party.showChat()
    }
    Control {
        icon: "settings-fill"
        label: I18n.l("Réglages", "Settings")
        onTapped: row.player.showSettingsMenu()
    }
    Control {
        icon: "picture_in_picture_alt"
        label: I18n.l("Mini-lecteur", "Mini player")
        onTapped: row.player.window.toggleMini()
    }
    Control {
        icon: row.player.window.fullscreen ? "fullscreen_exit" : "fullscreen"
        label: I18n.l("Plein écran", "Full screen")
        onTapped: row.player.window.toggleFullscreen()
    }
}
