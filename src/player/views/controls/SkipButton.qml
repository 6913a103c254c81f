import QtQuick
import Tavlo.Player
import Tavlo.Ui

/// Skips the recap, the intro or the credits. It stands beside the controls; while those sleep and
/// the episode runs, it has the focus, so that one OK is enough.
TButton {
    id: button

    required property PlayerSession session
    /// Nothing else claims the picture.
    property bool allowed: true
    property bool controlsShown: false

    readonly property int offer: session.skipping.offer
    readonly property bool offered: allowed && offer !== Skipping.None
    readonly property bool leads: offered && !controlsShown && session.playback.wantPlaying

    x: parent.width - width - 24
    y: parent.height - height - (offer === Skipping.Credits ? 34 : 140)
    visible: leads || (offered && controlsShown)
    style: TButton.OverPicture
    icon: "skip_next-fill"
    text: offer === Skipping.Credits ? I18n.l("Passer le générique", "Skip credits")
        : offer === Skipping.Recap ? I18n.l("Passer le récapitulatif", "Skip recap")
        : I18n.l("Passer l'introduction", "Skip introduction")

    onTapped: session.skipping.skip()
    onLeadsChanged: if (leads) take()
    onOfferedChanged: if (!offered && controlsShown && Pages.top?.focusedTile === button) session.controls.focusButtons()

    Rectangle { anchors.fill: parent; z: -1; radius: button.radius; color: C.alpha("black", 0.65) }
}
