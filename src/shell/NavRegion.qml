import QtQuick
import Tavlo.Shell
import Tavlo.Ui

/// A bar of the shell. The focus enters it at the item of the active section.
FocusRegion {
    required property Shell navigator
}
