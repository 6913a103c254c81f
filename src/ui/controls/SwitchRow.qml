import QtQuick
import Tavlo.Ui

/// A row that is on or off. The caller owns the state: bind `checked`, and store what `toggled` says.
ListRow {
    id: row

    property bool checked: false

    signal toggled(bool on)

    trailing: Toggle { checked: row.checked }
    Accessible.role: Accessible.CheckBox
    Accessible.checked: checked
    onTapped: toggled(!checked)
}
