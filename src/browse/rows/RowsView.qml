import QtQuick
import Tavlo.Ui
import Tavlo.Backdrop
import Tavlo.Browse

/// A section's rows under the preview. The header lies over its top right corner.
Item {
    id: view

    required property CatalogBrowser browser
    required property TitleInfo info
    property real inset
    property real headerWidth
    property real headerHeight
    property bool active: false
    /// What gets the focus; null without rows.
    readonly property Item target: list.count > 0 ? list : null

    readonly property bool _hasBand: Responsive.roomyPreview && band.preview.hasTitle && list.count > 0
    readonly property bool _sharesLine: _hasBand && headerWidth < width / 2
    /// A section that opens on a wall builds no rows, and loads none of their pictures.
    property bool _wasShown: false

    function firstRow(): Item {
        list.forceLayout()
        if (!list.itemAtIndex(0))
            list.positionViewAtBeginning()
        return list.itemAtIndex(0)
    }

    function focusedTile(): Item {
        const tile = view.Window.activeFocusItem
        for (let item = tile; item; item = item.parent)
            if (item === view)
                return tile
        return null
    }

    onVisibleChanged: _wasShown = _wasShown || visible
    Component.onCompleted: _wasShown = visible

    BandPreview {
        id: band
        x: view.inset
        y: view._sharesLine ? 14 : view.headerHeight + 14
        width: view.width - 2 * x - (view._sharesLine ? view.headerWidth + 24 : 0)
        visible: view._hasBand
        preview: view.browser.preview
        info: view.info
        active: view.active
    }

    FocusRegion {
        y: (view._hasBand ? band.y + band.height : view.headerHeight) + 6
        width: view.width
        height: view.height - y

        TList {
            id: list
            anchors.fill: parent
            gutter: 0
            topMargin: 12
            // The focused row stands right under the preview, so that none is cut there.
            clearAfter: Math.max(0, height - clearBefore - (currentItem?.height ?? height))
            model: view._wasShown ? view.browser.rows.rows : null

            delegate: RowStrip {
                width: list.width
                browser: view.browser
                inset: view.inset
            }
        }

        TFocus {
            id: organize

            readonly property color ink: highlighted ? C.accent3 : C.muted

            x: parent.width - width - view.inset
            y: 8
            width: caption.x + caption.width + 10
            height: Ui.px(30)
            visible: view.browser.rows.organizable && list.contentY <= list.originY
            label: caption.text
            radius: 8
            focusScale: 1.05
            onTapped: view.browser.rows.organize()

            // It stands on the brightest part of the backdrop.
            Rectangle { anchors.fill: parent; radius: organize.radius; color: C.alpha(C.bg, 0.8) }
            Icon { x: 10; anchors.verticalCenter: parent.verticalCenter; name: "dashboard"; size: 16; color: organize.ink }
            TText {
                id: caption
                x: 32
                anchors.verticalCenter: parent.verticalCenter
                text: I18n.l("Organiser les rangées", "Organize rows")
                size: 13
                weight: 600
                color: organize.ink
            }
        }
    }

    Loader {
        anchors.centerIn: parent
        active: view.visible && view.browser.rows.rows.count === 0
        sourceComponent: EmptyState {
            icon: view.browser.ofSeries ? "video_library" : "movie"
            title: view.browser.rows.closedToChild
                ? I18n.l("Aucune catégorie n'est ouverte à ce profil.", "No category is open to this profile.")
                : I18n.l("Catalogue vide", "Empty catalog")
            subtitle: view.browser.rows.closedToChild
                ? I18n.l("Un adulte peut en ouvrir dans Paramètres › Contrôle parental.",
                         "An adult can open some in Settings › Parental controls.")
                : ""
        }
    }
}
