import QtQuick
import Tavlo.Ui

/// A plate as high as its children, which stand below each other. Give them `width: parent.width`.
Rectangle {
    id: card

    default property alias content: column.data
    property alias spacing: column.spacing

    height: column.height + 40
    radius: 14
    color: C.alpha(C.card, 0.8)
    border.color: C.border

    Column {
        id: column
        x: 20
        y: 20
        width: parent.width - 2 * x
        spacing: 10
    }
}
