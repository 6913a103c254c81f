import QtQuick
import Tavlo.Ui
import Tavlo.Diagnostics

/// Asks whether diagnostics may be sent. It can only be left by answering.
Page {
    id: page

    readonly property bool wide: width >= 760
    readonly property bool hasPolicy: consent.policyUrl !== ""

    component Paragraph: TText {
        width: parent.width
        size: 17
        lines: 0
        leading: 1.45
        color: C.body
    }

    component Choice: TFocus {
        id: choice

        width: Math.max(180, caption.implicitWidth + 56)
        height: caption.implicitHeight + 28
        ownLook: true

        Rectangle {
            anchors.fill: parent
            radius: 12
            color: choice.highlighted ? C.focus : C.ink(0.08)
            border.color: choice.highlighted ? C.focus : C.ink(0.24)

            Behavior on color { ColorAnimation { duration: Perf.anim(120) } }
        }
        TText {
            id: caption
            anchors.centerIn: parent
            text: choice.label
            size: 17
            weight: 700
            color: choice.highlighted ? C.bg : C.text
        }
    }

    DiagConsent { id: consent }

    Shade {
        anchors.fill: parent
        from: Qt.point(0.5, 0)
        reach: 0.9
        colors: [C.over(C.alpha(C.accent, 0.12), C.bg), C.bg]
    }

    TScroll {
        id: scroll

        anchors.centerIn: parent
        width: Math.min(page.width - 24, (page.wide ? 860 : 560) + 2 * gutter)
        height: Math.min(page.height, content.height + 2 * gutter)

        Column {
            id: content

            readonly property int alignment: page.wide ? Text.AlignLeft : Text.AlignHCenter

            width: scroll.rowWidth
            spacing: 32

            TavloLogo {
                x: page.wide ? 0 : (parent.width - width) / 2
                size: 36
            }

            Grid {
                width: parent.width
                columns: page.wide ? 2 : 1
                columnSpacing: 48
                rowSpacing: 24
                horizontalItemAlignment: Grid.AlignHCenter
                verticalItemAlignment: Grid.AlignVCenter

                Column {
                    width: parent.width - (page.wide && page.hasPolicy ? policy.width + 48 : 0)
                    spacing: 16

                    Paragraph {
                        text: I18n.l("Aider à améliorer Tavlo ?", "Help improve Tavlo?")
                        horizontalAlignment: content.alignment
                        size: 32
                        weight: 700
                        leading: 1.2
                        color: C.text
                    }
                    Paragraph {
                        text: I18n.l("Avec ton accord, Tavlo envoie des diagnostics : plantages, blocages, échecs de lecture, fluidité des écrans et durée d'utilisation, avec le modèle de l'appareil et la version de l'application. Quand une lecture échoue, le rapport indique le titre concerné et l'adresse du serveur, jamais tes identifiants.",
                                     "With your consent, Tavlo sends diagnostics: crashes, freezes, playback failures, screen smoothness and time spent, with the device model and the app version. When a playback fails, the report names the title and the server address, never your credentials.")
                        horizontalAlignment: content.alignment
                    }
                    Paragraph {
                        text: I18n.l("Ils servent uniquement à corriger les problèmes : ni publicité, ni revente. Tu pourras changer d'avis dans Paramètres › Confidentialité.",
                                     "They are only used to fix problems: no advertising, never sold. You can change your mind in Settings › Privacy.")
                        horizontalAlignment: content.alignment
                        color: C.muted
                    }
                }

                Column {
                    id: policy

                    visible: page.hasPolicy
                    width: 210
                    spacing: 12

                    Paragraph {
                        text: I18n.l("Politique de confidentialité", "Privacy policy")
                        horizontalAlignment: Text.AlignHCenter
                        size: 15
                        weight: 600
                        color: C.text
                    }
                    Rectangle {
                        anchors.horizontalCenter: parent.horizontalCenter
                        width: 120
                        height: 120
                        radius: 8
                        color: "white"

                        QrCode {
                            anchors.fill: parent
                            anchors.margins: 8
                            text: consent.policyUrl
                        }
                    }
                    Paragraph {
                        text: consent.policyUrl.replace("https://", "")
                        horizontalAlignment: Text.AlignHCenter
                        size: 13
                        color: C.muted
                    }
                }
            }

            Grid {
                anchors.horizontalCenter: parent.horizontalCenter
                columns: content.width >= 420 ? 2 : 1
                spacing: 16

                Choice {
                    label: I18n.l("Accepter", "Accept")
                    onTapped: consent.choose(true)
                }
                Choice {
                    label: I18n.l("Refuser", "Decline")
                    onTapped: consent.choose(false)
                }
            }
        }
    }
}
