import QtQuick
import Tavlo.Ui

/// A text field that arrows pass over as one stop; OK starts editing, Enter and BACK end it.
/// The caller owns the text: bind `value`, and store what `edited` says.
Item {
    id: field

    property string value
    /// While the user types, `value` is taken over only together with a new revision.
    property int revision: 0
    property string hint
    property string icon: "search"
    property string label: hint
    property bool obscure: false
    property bool digitsOnly: false
    /// 0: any length.
    property int maxLength: 0
    property alias autofocus: box.autofocus
    /// The kind of on-screen keyboard: `Qt.ImhUrlCharactersOnly` …
    property int keyboardType: digitsOnly ? Qt.ImhDigitsOnly : Qt.ImhNone

    readonly property alias text: input.text
    readonly property bool editing: input.activeFocus
    readonly property bool highlighted: box.highlighted || editing

    /// The user has changed the text.
    signal edited(string text)
    /// Enter has ended the editing.
    signal accepted()

    function take() { box.take() }

    function startEdit() {
        box.take()
        input.focus = true
        input.cursorPosition = input.length
    }

    function startReplacing() {
        startEdit()
        input.selectAll()
    }

    function stopEdit() {
        if (input.focus)
            box.focus = true
    }

    function _takeValue() {
        if (input.text === value)
            return
        input.text = value
        input.cursorPosition = input.focus ? input.length : 0
    }

    implicitWidth: 320
    implicitHeight: Ui.px(20) + 36

    onValueChanged: if (!editing) _takeValue()
    // Later: the value may be changed after the revision.
    onRevisionChanged: Qt.callLater(_takeValue)
    Component.onCompleted: _takeValue()

    Loader {
        anchors.fill: parent
        active: field.editing
        sourceComponent: Glow { radius: 10; blur: 14; color: C.alpha(C.accent, 0.25) }
    }
    Rectangle {
        anchors.fill: parent
        radius: 10
        color: C.surface
        border.width: !field.highlighted ? 1 : Ui.strongFocus ? 3 : 2
        border.color: !field.highlighted ? C.border : Ui.strongFocus ? Ui.focusColor : C.accent
    }

    FocusTile {
        id: box
        width: clear.visible ? clear.x : field.width
        height: field.height
        label: field.label
        allowRepeat: true
        Accessible.role: Accessible.EditableText
        Accessible.name: label
        onTapped: field.startEdit()
        onRepeated: {} // a held OK starts editing once
        onReachedByTab: field.startReplacing()
        Keys.onYesPressed: {} // a gamepad has no letters to type
        // At the ends of the text the input lets these go; they must not move the focus.
        Keys.onLeftPressed: event => event.accepted = field.editing
        Keys.onRightPressed: event => event.accepted = field.editing

        Icon {
            x: 16
            anchors.verticalCenter: parent.verticalCenter
            name: field.editing ? "keyboard" : field.icon
            size: 17
            color: field.highlighted ? C.accent3 : C.muted
        }

        TextInput {
            id: input
            x: 43
            width: field.width - x - 44
            height: parent.height
            clip: true
            verticalAlignment: TextInput.AlignVCenter
            font.family: Ui.family
            font.pixelSize: Ui.px(16)
            color: C.text
            selectionColor: C.alpha(C.accent, 0.4)
            selectedTextColor: C.text
            activeFocusOnPress: false
            selectByMouse: true
            Accessible.name: field.label
            echoMode: field.obscure ? TextInput.Password : TextInput.Normal
            passwordCharacter: "•"
            maximumLength: field.maxLength > 0 ? field.maxLength : 32767
            inputMethodHints: field.keyboardType
            validator: field.digitsOnly ? digits : null
            cursorDelegate: Rectangle { width: 2; visible: field.editing; color: C.accent }
            onTextEdited: field.edited(text)
            // At rest a long text shows its beginning. Not `editing`: that also pauses while the
            // user fetches something to paste from another window.
            onFocusChanged: if (!focus) cursorPosition = 0

            Keys.onPressed: event => {
                const enter = event.key !== Qt.Key_Space && RemoteKeys.isOk(event.key)
                event.accepted = enter || RemoteKeys.isBack(event.key)
                if (!event.accepted)
                    return
                field.stopEdit()
                if (enter)
                    field.accepted()
            }

            RegularExpressionValidator { id: digits; regularExpression: /[0-9]*/ }
        }

        MouseArea {
            anchors.fill: input
            visible: !field.editing
            cursorShape: Qt.IBeamCursor
            onClicked: field.startEdit()
        }

        TText {
            anchors.left: input.left
            anchors.right: input.right
            anchors.verticalCenter: parent.verticalCenter
            visible: input.length === 0 && input.preeditText === ""
            text: field.hint
            size: 16
            color: C.muted
        }

        Icon {
            x: field.width - 16 - width - 4
            anchors.verticalCenter: parent.verticalCenter
            visible: !clear.visible
            name: "edit"
            size: 15
            color: field.highlighted ? C.accent3 : C.muted
        }
    }

    TFocus {
        id: clear
        x: field.width - width - 12
        anchors.verticalCenter: parent.verticalCenter
        width: 32
        height: 32
        visible: input.length > 0
        label: I18n.l("Effacer", "Clear")
        radius: 6
        ownLook: true
        onTapped: {
            box.take()
            input.text = ""
            field.edited("")
        }

        Rectangle {
            anchors.fill: parent
            visible: clear.highlighted
            radius: clear.radius
            color: C.alpha(C.accent, 0.16)
            border.width: 2
            border.color: C.accent
        }
        Icon {
            anchors.centerIn: parent
            name: "close"
            size: 16
            color: clear.highlighted ? C.accent : C.muted
        }
    }
}
