import QtQuick
import Tavlo.Backdrop
import Tavlo.Ui

/// What the shell draws behind its bar and the active section: the title that has the focus there.
SubjectBackdrop {
    id: backdrop

    /// Null in the layouts that have no picture behind their bar.
    property Item section

    scope: host.scope

    ImmersiveHost { id: host; section: Responsive.isWide ? backdrop.section : null }
}
