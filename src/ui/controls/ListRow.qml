import QtQuick
import Tavlo.Ui

/// A row of a menu, a panel or a form: pictogram, text, second line, and at the right end a value,
/// a mark or an arrow. Give it a width.
TFocus {
    id: row

    property string icon
    property string text
    property string subtitle
    property string value
    /// The current one of several choices: a check mark.
    property bool marked: false
    /// Leads on: an arrow.
    property bool opens: false
    /// The chosen one of a column of categories: a tint, which can't be taken for the focus.
    property bool selected: false
    property bool danger: false
    /// Only to be read: quieter, and never focused.
    property bool info: false
    /// The title of the rows that follow.
    property bool heading: false
    /// Something else for the right end.
    property Component trailing

    readonly property bool _lit: highlighted || selected

    label: text
    radius: 12
    focusable: !info && !heading
    enabled: focusable
    implicitHeight: heading ? words.height + 26 : Math.max(Ui.px(50), words.height + 18)

    Rectangle {
        anchors.fill: parent
        visible: row._lit
        radius: row.radius
        color: C.over(C.alpha(C.accent, 0.16), C.surface)
        border.color: C.alpha(C.accent, row.selected ? 0.55 : 0)
    }

    Loader {
        id: leading
        x: 20
        anchors.verticalCenter: parent.verticalCenter
        active: row.icon !== ""
        sourceComponent: Icon {
            name: row.icon
            size: 22
            // The mark of a recording is red wherever it stands.
            color: row.danger || name === "fiber_manual_record-fill" ? C.danger
                 : row._lit ? C.accent3 : C.muted
        }
    }

    Column {
        id: words
        x: leading.active ? 56 : 20
        width: end.x - x - 12
        anchors.verticalCenter: parent.verticalCenter
        anchors.verticalCenterOffset: row.heading ? 7 : 0

        TText {
            width: parent.width
            text: row.heading ? row.text.toUpperCase() : row.text
            size: row.heading ? 12.5 : 17
            weight: row.heading ? 700 : row._lit ? 600 : 500
            tracking: row.heading ? 1 : 0
            lines: row.info ? 0 : 2
            color: row.danger ? C.danger : row.info || row.heading ? C.muted : C.text
        }
        TText {
            width: parent.width
            visible: text !== ""
            text: row.subtitle
            size: 13.5
            lines: row.info ? 0 : 3
            color: C.muted
        }
    }

    Row {
        id: end
        x: row.width - width - 18
        anchors.verticalCenter: parent.verticalCenter
        spacing: 8

        TText {
            anchors.verticalCenter: parent.verticalCenter
            width: Math.min(implicitWidth, row.width * 0.5)
            visible: text !== ""
            text: row.value
            size: 15
            weight: row.highlighted ? 600 : 400
            color: row.highlighted || row.info ? C.text : C.muted
        }
        Loader {
            anchors.verticalCenter: parent.verticalCenter
            active: row.marked || row.opens
            visible: active
            sourceComponent: Icon {
                name: row.marked ? "check" : "chevron_right"
                size: 20
                color: row.marked || row.highlighted ? C.accent3 : C.muted
            }
        }
        Loader {
            anchors.verticalCenter: parent.verticalCenter
            visible: status === Loader.Ready
            sourceComponent: row.trailing
        }
    }
}
