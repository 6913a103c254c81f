import QtQuick
import Tavlo.Downloads
import Tavlo.Ui

/// Beside a title: a button that downloads it, then a ring, then a tick. Only the button takes the focus.
Item {
    id: control

    property alias itemId: mark.itemId

    signal wanted()

    implicitWidth: 44
    implicitHeight: 44

    DownloadMark { id: mark }
    IconButton {
        visible: mark.stage === DownloadMark.Absent || mark.stage === DownloadMark.Failed
        style: IconButton.InRow
        icon: mark.stage === DownloadMark.Failed ? "refresh" : "download"
        label: I18n.l("Télécharger", "Download")
        color: highlighted ? C.accent : C.muted
        onTapped: control.wanted()
    }
    Loader {
        anchors.centerIn: parent
        active: mark.stage === DownloadMark.Begun && mark.progress === 0
        sourceComponent: Spinner { size: 18; color: C.accent3 }
    }
    Arc {
        anchors.centerIn: parent
        width: 18
        height: 18
        visible: mark.stage === DownloadMark.Begun && mark.progress > 0
        value: mark.progress
        thickness: 2
        color: C.accent3
    }
    Icon { anchors.centerIn: parent; visible: mark.stage === DownloadMark.Done; name: "download_done"; color: C.accent3 }
}
