import QtQuick
import Tavlo.Cards
import Tavlo.Details

/// The poster that heads a title's page in a narrow window.
Item {
    id: block

    required property TitlePage controller

    implicitHeight: 350

    Loader {
        anchors.horizontalCenter: parent.horizontalCenter
        width: 220
        height: 330
        active: block.visible
        sourceComponent: AutoPoster {
            item: block.controller.item
            fallbackUrl: block.controller.artwork.poster
            pictureWidth: 280
            radius: 10
        }
    }
}
