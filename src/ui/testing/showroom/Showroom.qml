import QtQuick
import Tavlo.Ui

Page {
    id: page

    required property var shelves
    required property var titles
    required property var channels
    property int tab: 0

    FocusRegion {
        id: bar
        x: 48
        y: 24
        width: page.width - 96
        height: tabs.height
        entry: tabButtons.count ? tabButtons.itemAt(page.tab) : null
        enteredBy: FocusRegion.Up
        leftBy: FocusRegion.Down

        Row {
            id: tabs
            spacing: 12

            Repeater {
                id: tabButtons
                model: 4

                TButton {
                    required property int index

                    text: [I18n.l("Accueil", "Home"), I18n.l("Live", "Live"), I18n.l("Films", "Films"),
                           I18n.l("Paramètres", "Settings")][index]
                    icon: ["home", "live_tv", "movie", "settings"][index]
                    color: page.tab === index ? C.accent : "transparent"
                    autofocus: page.tab === index
                    onTapped: page.tab = index
                }
            }
        }
        TavloWordmark {
            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
        }
    }

    Loader {
        anchors.fill: parent
        anchors.topMargin: bar.y + bar.height + 8
        sourceComponent: [rows, list, wall, form][page.tab]
    }

    Component {
        id: rows

        TList {
            id: shelfList
            leftMargin: 0
            rightMargin: 0
            spacing: 20
            fade: 40
            model: page.shelves

            delegate: FocusRegion {
                id: shelf

                required property int number
                required property string title

                width: shelfList.rowWidth
                height: glide.y + glide.height

                TText { id: heading; x: 48; text: shelf.title; size: 19; weight: 700 }
                GlideHighlight {
                    id: glide
                    y: heading.height + 14
                    width: parent.width
                    height: shelf.number % 3 === 1 ? 150 : 222
                    view: posters

                    TList {
                        id: posters
                        anchors.fill: parent
                        orientation: ListView.Horizontal
                        gutter: 48
                        spacing: 16
                        model: page.titles
                        delegate: Poster {
                            width: glide.height < 200 ? 266 : 148
                            height: glide.height
                            label: shelf.title + "/" + title
                        }
                    }
                }
            }
        }
    }

    Component {
        id: list

        TList {
            id: channelList
            leftMargin: 48
            rightMargin: 48
            spacing: 8
            fade: 56
            model: page.channels

            delegate: Rectangle {
                id: channel

                required property int number
                required property string title

                width: channelList.rowWidth
                height: row.height
                radius: row.radius
                color: C.alpha(C.surface, 0.8)

                ListRow {
                    id: row
                    width: parent.width - 68
                    icon: "live_tv"
                    text: channel.title
                    subtitle: channel.number % 4 === 3 ? "20:00 – 21:45" : ""
                    value: "HD"
                }
                IconButton {
                    x: parent.width - 56
                    anchors.verticalCenter: parent.verticalCenter
                    icon: "favorite"
                    label: "Like " + channel.number
                }
            }
        }
    }

    Component {
        id: wall

        TGrid {
            id: grid
            leftMargin: 40
            rightMargin: 40
            fade: 40
            cellWidth: Math.floor(rowWidth / Math.floor(rowWidth / 170))
            cellHeight: Math.round((cellWidth - 16) * 1.5) + 16
            model: page.titles

            delegate: Item {
                id: cell

                required property var model

                width: grid.cellWidth
                height: grid.cellHeight
                z: poster.z

                Poster {
                    id: poster
                    anchors.fill: parent
                    anchors.margins: 8
                    number: cell.model.number
                    title: cell.model.title
                    cover: cell.model.cover
                }
            }
        }
    }

    Component {
        id: form
        Form {}
    }
}
