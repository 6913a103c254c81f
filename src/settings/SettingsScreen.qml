import QtQuick
import Tavlo.Account
import Tavlo.Pins
import Tavlo.Ui
import Tavlo.Settings

/// The page "settings": categories on the left, the lines of the focused one on the right.
/// A narrow window shows the categories' pictograms only.
Page {
    id: page

    readonly property bool narrow: width < 900
    readonly property real bodyWidth: Math.min(Ui.px(1280), width - (narrow ? 16 : 104))
    readonly property bool inLines: FocusNav.holds(lines, Window.activeFocusItem)

    closesOnBack: !inLines
    onBack: FocusNav.give(categories.entry)

    SettingsMenu {
        id: settings
        onCategoryChanged: scroll.contentY = -scroll.topMargin
    }

    AmbientGround {}

    Loader {
        anchors.fill: parent
        active: settings.locked
        sourceComponent: Item {
            ScreenTitle { focusable: false; onBack: page.close() }
            PinPad {
                anchors.centerIn: parent
                question: settings.pinQuestion
                onAccepted: pin => settings.unlock(pin)
            }
        }
    }

    Item {
        anchors.horizontalCenter: parent.horizontalCenter
        visible: !settings.locked
        width: page.bodyWidth
        height: page.height

        IconButton {
            x: 43 - width / 2
            anchors.verticalCenter: title.verticalCenter
            icon: "arrow_back"
            label: I18n.l("Retour", "Back")
            onTapped: page.close()
        }
        TText {
            id: title
            x: 68
            y: page.narrow ? 16 : 46 + Math.max(0, (page.height - 720) / 3)
            text: I18n.l("Paramètres", "Settings")
            size: 32
            weight: 700
        }

        FocusRegion {
            id: categories
            y: title.y + title.height + 12
            width: page.narrow ? 86 : Ui.px(292)
            height: parent.height - y
            enteredBy: FocusRegion.Left | FocusRegion.Down
            leftBy: FocusRegion.Right | FocusRegion.Up

            TScroll {
                id: side
                anchors.fill: parent

                Column {
                    width: side.rowWidth
                    spacing: 2

                    Repeater {
                        model: settings.categories

                        ListRow {
                            id: category

                            required property string key
                            required property var model

                            width: side.rowWidth
                            icon: model.icon
                            label: model.text
                            text: page.narrow ? "" : label
                            selected: key === settings.category
                            autofocus: selected
                            onActiveFocusChanged: if (activeFocus) settings.category = key
                            onTapped: {
                                settings.category = key
                                FocusNav.give(lines)
                            }

                            Binding { target: categories; property: "entry"; value: category; when: category.selected; restoreMode: Binding.RestoreNone }
                        }
                    }
                }
            }
        }

        // One region: below the invitation come the lines, also where categories stand beside it.
        FocusRegion {
            width: parent.width
            height: parent.height
            entry: lines

            FocusRegion {
                id: invitation
                x: lines.x + scroll.gutter
                y: page.narrow ? categories.y : Math.max(12, title.y + (title.height - height) / 2)
                width: scroll.rowWidth
                height: banner.height

                AccountBanner { id: banner; width: parent.width }
            }

            FocusRegion {
                id: lines
                x: categories.width + (page.narrow ? 0 : 20)
                y: banner.shown ? Math.max(invitation.y + invitation.height + 4, categories.y - 8)
                                : page.narrow ? categories.y : 0
                width: parent.width - x
                height: parent.height - y
                snapToTop: true
                entry: scroll
                leftBy: FocusRegion.Left | (banner.shown ? FocusRegion.Up : 0)

                TScroll {
                    id: scroll
                    anchors.fill: parent
                    gutter: 16
                    fade: 48
                    topMargin: page.narrow ? 0 : Math.max(0, categories.y - 32 - lines.y)
                    bottomMargin: 48
                    clearBefore: 72

                    Column {
                        width: scroll.rowWidth
                        spacing: 2

                        Repeater {
                            model: settings.rows

                            SettingLine {
                                width: scroll.rowWidth
                                onActivated: settings.activate(key)
                            }
                        }
                    }
                }
            }
        }
    }
}
