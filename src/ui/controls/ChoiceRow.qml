import QtQuick
import Tavlo.Ui

/// A row that shows one of several choices and opens a sheet with all. The caller owns the state:
/// bind `current`, and store what `chosen` says. Not for delegates that are reused.
ListRow {
    id: row

    /// `[{ code: "dark", text: I18n.l("Sombre", "Dark") }, …]`, with any members of a SheetRow.
    property var options: []
    property string current

    signal chosen(string code)

    value: options.find(option => option.code === current)?.text ?? ""
    opens: true
    onTapped: {
        const rows = options.map(option => Object.assign({ marked: option.code === current }, option))
        Pages.show("sheet", { sheet: { title: text, rows: rows } }, code => {
            if (code !== undefined)
                row.chosen(code)
        })
    }
}
