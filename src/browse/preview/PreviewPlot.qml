import QtQuick
import Tavlo.Ui
import Tavlo.Details
import Tavlo.Browse

/// The synopsis of the title in preview; three dots while its provider is asked.
Item {
    id: plot

    required property TitlePreview preview
    property alias maxLines: synopsis.maxLines
    property alias autoScroll: synopsis.autoScroll

    implicitHeight: synopsis.height

    SynopsisBlock {
        id: synopsis
        x: -padding
        width: parent.width + 2 * padding
        visible: text !== ""
        text: plot.preview.plot
        compact: true
    }
    TText { visible: !synopsis.visible && plot.preview.loading; text: "…"; color: C.muted }
}
