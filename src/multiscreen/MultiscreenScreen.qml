import QtQuick
import Tavlo.Multiscreen
import Tavlo.Ui

/// The multiscreen section. The cells are 16:9 and centred; a change of layout only moves them, so
/// that their pictures go on.
Section {
    id: screen

    readonly property int _gap: 8
    readonly property int _rows: multi.capacity / 2
    readonly property bool _resumable: multi.resumeNames !== ""
    // The room for the cells, and the block that they make in it.
    readonly property real _top: resume.y + (_resumable ? resume.height + 12 : 0)
    readonly property size _room: Qt.size(width - 48, height - _top - hint.height - 14)
    readonly property real _cellWidth: Math.floor(Math.min(
        multi.large < 0 ? (_room.width - _gap) / 2 : (_room.width - _gap) * 0.75,
        (multi.large < 0 ? (_room.height + _gap) / _rows - _gap : _room.height) * 16 / 9))
    readonly property real _cellHeight: Math.floor(_cellWidth * 9 / 16)
    readonly property real _smallHeight: (_cellHeight - 2 * _gap) / 3
    readonly property real _blockWidth: _cellWidth + _gap + (multi.large < 0 ? _cellWidth : _smallHeight * 16 / 9)
    readonly property real _blockHeight: multi.large < 0 ? _rows * (_cellHeight + _gap) - _gap : _cellHeight

    function _placeOf(position: int): rect {
        if (multi.large < 0)
            return Qt.rect(position % 2 * (_cellWidth + _gap), Math.floor(position / 2) * (_cellHeight + _gap),
                           _cellWidth, _cellHeight)
        if (position === multi.large)
            return Qt.rect(0, 0, _cellWidth, _cellHeight)
        const row = multi.capacity === 2 ? 1 : position < multi.large ? position : position - 1
        return Qt.rect(_cellWidth + _gap, row * (_smallHeight + _gap), _smallHeight * 16 / 9, _smallHeight)
    }

    focusTarget: () => _resumable ? resume : block.children[Math.max(multi.audio, 0)]
    backdrop: AmbientGround {}

    on_ResumableChanged: {
        if (active)
            Qt.callLater(() => _resumable ? resume.take() : FocusNav.give(block))
    }

    TText {
        x: block.x
        anchors.verticalCenter: toggle.verticalCenter
        visible: !screen.classic && !Responsive.isPhone // there the shell names it
        text: I18n.l("Multi-écran", "Multiscreen")
        size: 24
        weight: 800
        tracking: -0.2
    }
    TButton {
        id: toggle
        x: block.x + block.width - width
        y: 4
        icon: multi.large < 0 ? "grid_view-fill" : "view_quilt-fill"
        text: multi.large < 0 ? I18n.l("Grille", "Grid") : I18n.l("Principal", "Main")
        textSize: 15
        horizontalPadding: 14
        verticalPadding: 8
        onTapped: multi.toggleLayout()
    }
    TButton {
        id: resume
        x: block.x
        y: toggle.y + toggle.height + 10
        visible: screen._resumable
        color: C.accent
        icon: "play_arrow-fill"
        label: I18n.l("Reprendre", "Resume")
        text: metrics.elidedText
        onTapped: multi.resume()

        TextMetrics {
            id: metrics
            text: Format.labelled(resume.label, multi.resumeNames)
            font { family: Ui.family; pixelSize: Ui.px(resume.textSize); weight: 700 }
            elide: Text.ElideRight
            elideWidth: screen._room.width * 0.6
        }
    }

    Item {
        id: block
        x: Math.round((screen.width - width) / 2)
        y: Math.round(screen._top + (screen._room.height - height) / 2)
        width: screen._blockWidth
        height: screen._blockHeight

        CellView { multiscreen: multi; position: 0; place: screen._placeOf(position) }
        CellView { multiscreen: multi; position: 1; place: screen._placeOf(position) }
        CellView { multiscreen: multi; position: 2; place: screen._placeOf(position) }
        CellView { multiscreen: multi; position: 3; place: screen._placeOf(position) }
    }

    TText {
        id: hint
        anchors { horizontalCenter: parent.horizontalCenter; top: block.bottom; topMargin: 6 }
        text: I18n.l("OK : le son vient de cet écran  ·  ☰ ou appui long : plein écran, changer, fermer",
                     "OK: sound from this screen  ·  ☰ or long press: full screen, change, close")
        size: 11.5
        color: C.muted
    }

    Multiscreen { id: multi; active: screen.active }
}
