import QtQuick
import Tavlo.Details
import Tavlo.Ui

TButton {
    required property TitlePage controller

    icon: controller.isFavorite ? "favorite-fill" : "favorite"
    text: controller.isFavorite ? I18n.l("Favori", "Favorite") : I18n.l("Ajouter", "Add")
    onTapped: controller.toggleFavorite()
}
