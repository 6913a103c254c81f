import QtQuick
import Tavlo.Ambience

/// Lies over the content of a page, and shows the screensaver there when its time has come.
Loader {
    /// Keeps it away: another page lies above.
    property alias covered: saver.covered

    active: saver.showing
    sourceComponent: Slideshow { show: saver }

    Screensaver { id: saver }
}
