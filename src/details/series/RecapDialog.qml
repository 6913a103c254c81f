import QtQuick
import Tavlo.Ui

/// A recap. Until it has its `story`, or a `text` that says why there is none, it shows a spinner.
DialogPage {
    id: page

    property string story
    property string button: "OK"

    cardWidth: 576
    buttons: TButton { text: page.button; color: C.accent; autofocus: true; onTapped: page.close() }

    Item {
        width: page.innerWidth
        height: 120
        visible: page.story === "" && page.text === ""

        Spinner { anchors.centerIn: parent }
    }
    TText {
        width: page.innerWidth
        visible: text !== ""
        text: page.story
        leading: 1.5
        lines: 0
    }
}
