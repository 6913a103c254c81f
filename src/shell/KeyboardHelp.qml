import Tavlo.Shell
import Tavlo.Ui

HelpDialog {
    title: I18n.l("Raccourcis clavier", "Keyboard shortcuts")
    lines: KeyHelp.ofKeyboard()
}
