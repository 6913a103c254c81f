import QtQuick
import Tavlo.Ui

/// A row's name, and a quieter line below it.
Column {
    property alias title: first.text
    property alias detail: second.text
    property alias detailColor: second.color

    anchors.verticalCenter: parent.verticalCenter

    TText { id: first; width: parent.width; size: 19; weight: 700 }
    TText { id: second; width: parent.width; visible: text !== ""; size: 14.5; color: C.muted }
}
