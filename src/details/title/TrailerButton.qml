import QtQuick
import Tavlo.Details
import Tavlo.Ui

TButton {
    required property TitlePage controller

    visible: controller.hasTrailer
    icon: "movie"
    text: I18n.l("Bande-annonce", "Trailer")
    onTapped: controller.showTrailer()
}
