import QtQuick
import Tavlo.Ui
import Tavlo.Cards
import Tavlo.Resume
import Tavlo.Browse

/// One `CatalogRow`: posters, sagas, or what is being watched.
Loader {
    id: slot

    required property CatalogBrowser browser
    required property int index
    required property var row
    required property string key
    required property string title
    required property bool ranked
    required property bool ofSagas
    property real inset

    readonly property Flickable _rows: ListView.view
    readonly property bool _isAhead: _rows !== null && (y > _rows.contentY + _rows.height
                                                        || y + height < _rows.contentY)
    readonly property real _scale: browser.rows.posterScale * (Responsive.isPhone ? 0.8 : 1)
    readonly property real _cardWidth: Math.round(158 * _scale)

    sourceComponent: key === "continue" ? continuing : ofSagas ? sagas : posters

    RowModels {
        id: content
        ahead: slot._isAhead
        row: slot.row
        onReplaced: (slot.item as CardStrip)?.rewind()
    }

    Component {
        id: posters

        PosterStrip {
            id: strip
            title: slot.title
            model: content.cards
            ranked: slot.ranked
            inset: slot.inset
            cardWidth: slot._cardWidth
            rowHeight: Math.round((cardWidth - 16) * 1.5) + 20
            spacing: 4
            titleGap: 4
            bottomGap: 18
            entrance: slot.index < 3
            pinnedStep: cardWidth + spacing + (ranked ? 52 : 0)
            onPreviewed: (place, card) => slot.browser.preview.passCard(card)

            footer: Item {
                width: strip.cardWidth + 4
                height: strip.rowHeight

                SeeAllTile {
                    anchors { fill: parent; margins: 10; leftMargin: 12; rightMargin: 8 }
                    onTapped: slot.browser.rows.seeAll(slot.index)
                }
            }
        }
    }

    Component {
        id: sagas

        CardStrip {
            title: slot.title
            model: content.sagas
            inset: slot.inset
            rowHeight: 164
            spacing: 16
            titleGap: 14
            bottomGap: 28
            glides: false

            delegate: SagaTile {
                width: 260
                height: 164
                onTapped: content.openSaga(index)
                onActiveFocusChanged: if (activeFocus) slot.browser.preview.pass(first)
            }
            footer: Item {
                width: 166
                height: 164

                SeeAllTile {
                    anchors { fill: parent; leftMargin: 16 }
                    onTapped: slot.browser.rows.seeAll(slot.index)
                }
            }
        }
    }

    Component {
        id: continuing

        ContinueStrip {
            title: slot.title
            row: slot.browser.rows.continuing
            inset: slot.inset
            cardWidth: Math.round(slot._cardWidth * 1.75)
            bottomGap: 14
        }
    }
}
