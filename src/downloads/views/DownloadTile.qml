import QtQuick
import Tavlo.Cards
import Tavlo.Downloads
import Tavlo.Ui

/// One download or recording: its title, which plays it once it is finished, and its buttons.
Item {
    id: row

    /// A row of `DownloadList.rows`.
    property var model
    required property DownloadList queue
    property alias autofocus: tile.autofocus
    /// From one row to the next.
    property real pitch

    readonly property string tone: model.tone
    readonly property var actions: ({
        pause: { icon: "pause-fill", label: I18n.l("Pause", "Pause"), color: C.text },
        stop: { icon: "stop-fill", label: I18n.l("Arrêter", "Stop"), color: C.danger },
        resume: { icon: "play_arrow-fill", label: I18n.l("Reprendre", "Resume"), color: C.accent },
        retry: { icon: "refresh", label: I18n.l("Réessayer", "Retry"), color: C.accent }
    })

    height: Math.max(88, words.height + 16)
    z: drag.active || handle.lit ? 3 : 0
    transform: Translate { y: drag.active ? drag.translation.y : 0 }

    Rectangle {
        anchors.fill: parent
        radius: 14
        color: C.card
        border.color: row.z > 0 ? C.accent : "transparent"
    }
    TFocus {
        id: tile

        width: buttons.x + (deed.visible ? 0 : deed.width) - 8
        height: row.height
        radius: 14
        label: row.model.title
        inert: row.tone !== "done"
        onTapped: row.queue.play(row.model.key)

        Rectangle { anchors.fill: parent; visible: tile.highlighted; radius: 14; color: C.alpha(C.accent, 0.14) }
        AutoPoster {
            id: poster

            x: 8
            anchors.verticalCenter: parent.verticalCenter
            width: 54
            height: 76
            radius: 8
            pictureWidth: 120
            whole: row.model.recording
            item: row.model.item
            fallback: Rectangle {
                radius: 8
                color: C.ink(0.06)

                Icon { anchors.centerIn: parent; name: "movie"; color: C.ink(0.3) }
            }
        }
        Column {
            id: words

            anchors { left: poster.right; right: parent.right; margins: 16; verticalCenter: parent.verticalCenter }
            spacing: 5

            TText { width: parent.width; text: row.model.title; size: 18; weight: 600; lines: 2 }
            WaitBar {
                width: parent.width
                height: 4
                visible: row.tone === "waiting" || row.tone === "running"
                value: row.model.progress
                color: C.ink(0.14)
                fill: row.tone === "running" ? C.accent : C.muted
            }
            TText {
                width: parent.width
                leftPadding: check.visible ? 24 : 0
                text: row.model.line
                size: 15
                weight: row.tone === "running" ? 600 : 400
                color: row.tone === "running" ? C.accent2 : row.tone === "failed" ? C.danger : C.muted
                opacity: 1 - 0.45 * ((breath.item as Sway)?.value ?? 0)

                Icon {
                    id: check

                    anchors.verticalCenter: parent.verticalCenter
                    visible: row.tone === "done"
                    name: row.model.incomplete ? "warning-fill" : "check_circle-fill"
                    size: 18
                    color: row.model.incomplete ? C.warning : C.success
                }
                Loader { id: breath; active: row.tone === "running"; sourceComponent: Sway { duration: 1400 } }
            }
        }
    }
    Item {
        id: buttons

        anchors { right: parent.right; rightMargin: 10; verticalCenter: parent.verticalCenter }
        width: 3 * 48
        height: 44

        IconButton {
            id: deed

            readonly property var action: row.actions[row.model.action]

            // Left to itself the focus would go to the bin, and the next OK delete what has just arrived.
            onActionChanged: {
                if (!action && activeFocus)
                    tile.take()
                visible = action !== undefined
            }
            Component.onCompleted: visible = action !== undefined
            style: IconButton.InRow
            icon: action?.icon ?? "refresh"
            label: action?.label ?? ""
            color: action?.color ?? C.muted
            onTapped: row.queue.act(row.model.key)
        }
        IconButton {
            x: 48
            style: IconButton.InRow
            icon: "delete"
            label: I18n.l("Supprimer", "Delete")
            color: highlighted ? C.danger : C.muted
            onTapped: row.queue.remove(row.model.key)
        }
        // OK takes the row, Up and Down move it, and OK or BACK puts it down.
        IconButton {
            id: handle

            function putDownIfLeft() { lit = lit && activeFocus }
            function step(event, rows) {
                event.accepted = lit
                if (lit) {
                    row.queue.move(row.model.key, rows)
                    row.ListView.view.positionViewAtIndex(row.model.index, ListView.Contain)
                }
            }

            x: 96
            style: IconButton.InRow
            icon: lit ? "height" : "drag_indicator"
            label: I18n.l("Déplacer", "Move")
            onTapped: lit = !lit
            // A row that moves loses the focus for an instant.
            onActiveFocusChanged: Qt.callLater(putDownIfLeft)
            Keys.onUpPressed: event => step(event, -1)
            Keys.onDownPressed: event => step(event, 1)
            Keys.onEscapePressed: event => { event.accepted = lit; lit = false }
            Keys.onBackPressed: event => { event.accepted = lit; lit = false }

            DragHandler {
                id: drag

                property real reached

                target: null
                xAxis.enabled: false
                onTranslationChanged: if (active && translation.y !== 0) reached = translation.y
                onActiveChanged: active ? reached = 0 : row.queue.move(row.model.key, Math.round(reached / row.pitch))
            }
        }
    }
}
