import Tavlo.Shell
import Tavlo.Ui

HelpDialog {
    property string place: "browse"
    property int seekStep: 10

    title: I18n.l("Télécommande", "Remote control")
    lines: KeyHelp.ofRemote(place, seekStep)
}
