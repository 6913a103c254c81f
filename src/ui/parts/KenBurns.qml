import QtQuick
import Tavlo.Ui

/// Zooms slowly in and out of its children, a still picture.
Item {
    scale: 1 + 0.06 * zoom.value

    Sway { id: zoom; duration: 24000 }
}
