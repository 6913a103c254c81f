/*
 * Builds the lists that explain the keys, as variant maps ready for QML. Both public methods put
 * their rows together through the same small helper, and some rows come from functions that
 * several lists share, so they read alike. Texts are resolved while a list is made, so one that
 * was fetched earlier keeps its wording. Rows that lead to a section take their label from the
 * section table.
 */
#include "shell/key_help.h"

#include "shell/sections.h"
#include "ui/texts/i18n.h"

namespace {

const QString up = u":arrow_upward"_qs;
const QString down = u":arrow_downward"_qs;
const QString left = u":arrow_back"_qs;
const QString right = u":arrow_forward"_qs;

QVariant line(const QStringList& keys, const QString& text) {
  return QVariantMap{{"keys", keys}, {"text", text}};
}

QString controlKey() { return I18n::l("Ctrl", "Ctrl"); }
QString backKey() { return I18n::l("Retour", "Back"); }

QVariant channelNumbers() {
  return line({"0 – 9"}, I18n::l("Aller à un numéro de chaîne", "Go to a channel number"));
}

QString moreOptions() {
  return I18n::l("Plus d'options, s'il y en a", "More options, if there are any");
}

// Both flags come from one `place`: "live" sets the two of them, "page" neither, and anything else
// only `inSection`.
QVariantList ofBrowsing(bool inSection, bool live) {
  QVariantList lines{
      line({left, up, down, right}, I18n::l("Se déplacer", "Move around")),
      line({"OK"}, live ? I18n::l("Regarder la chaîne", "Watch the channel")
                        : I18n::l("Ouvrir ou choisir", "Open or choose")),
      line({I18n::l("OK maintenu", "Hold OK"), "Menu"},
           live ? I18n::l("Options de la chaîne", "Channel options") : moreOptions()),
      line({backKey()}, I18n::l("Revenir en arrière", "Go back"))};
  if (live) lines << channelNumbers();
  // Outside a section the list ends here, so the help for a page doesn't offer the colour keys.
  if (!inSection) return lines;

  constexpr std::pair<Qt::Key, const char*> colours[] = {{Qt::Key_Red, "#EF4444"},
                                                         {Qt::Key_Green, "#22C55E"},
                                                         {Qt::Key_Yellow, "#FACC15"},
                                                         {Qt::Key_Blue, "#3B82F6"}};
  // The dereference needs sectionForColorKey() to know each key listed above; a key without a
  // section would read an empty optional. Red, for example, leads to favoris, so its row reads
  // "Library".
  for (const auto& [key, colour] : colours)
    lines << line({colour}, labelOf(*sectionForColorKey(key)));
  return lines;
}

// `seekStep` counts only for what isn't live: with 30 the row reads "Back or forward by 30 s".
QVariantList ofPlayer(bool live, int seekStep) {
  QVariantList lines{line(
      {"OK"}, I18n::l("Lecture ou pause, et les commandes", "Play or pause, and the controls"))};
  if (live) {
    lines << line({up, down}, I18n::l("Chaîne précédente ou suivante", "Previous or next channel"))
          << line({left}, I18n::l("Liste des chaînes", "Channel list")) << channelNumbers();
  } else {
    lines << line({left, right},
                  I18n::l("Reculer ou avancer de %1 s", "Back or forward by %1 s").arg(seekStep))
          << line({"0 – 9"},
                  I18n::l("Aller à 0 – 90 % de la durée", "Jump to 0 – 90 % of the length"));
  }
  return lines << line({backKey()}, I18n::l("Quitter la lecture", "Leave the player"));
}

} // namespace

QVariantList KeyHelp::ofRemote(const QString& place, int seekStep) {
  // The prefix catches both "player" and "playerLive"; only the exact second one gets the channel
  // rows. A place that isn't known is treated like "browse".
  return place.startsWith(u"player") ? ofPlayer(place == u"playerLive", seekStep)
                                     : ofBrowsing(place != u"page", place == u"live");
}

QVariantList KeyHelp::ofKeyboard() {
  QVariantList lines{
      line({}, I18n::l("Navigation", "Navigation")),
      line({left, up, down, right}, I18n::l("Se déplacer", "Move around")),
      line({I18n::l("Entrée", "Enter")}, I18n::l("Ouvrir ou choisir", "Open or choose")),
      line({I18n::l("Échap", "Esc")}, I18n::l("Revenir en arrière", "Go back")),
      line({"Menu"}, moreOptions()),
      channelNumbers(),
      line({controlKey(), "F"}, labelOf(SectionId::search)),
      line({controlKey(), "B"}, labelOf(SectionId::favoris))};
  // The step is fixed at 10 here, while ofRemote() is told its step by the caller.
  return lines << line({}, I18n::l("Pendant la lecture", "While watching"))
               << line({"K", "P"}, I18n::l("Lecture ou pause", "Play or pause"))
               << line({"J", "L"},
                       I18n::l("Reculer ou avancer de %1 s", "Back or forward by %1 s").arg(10))
               << line({"−", "+"}, I18n::l("Volume", "Volume"))
               << line({"M"}, I18n::l("Couper le son", "Mute"))
               << line({"F"}, I18n::l("Plein écran", "Full screen"))
               << line({"S"}, I18n::l("Sous-titres", "Subtitles"))
               << line({"C"}, I18n::l("Piste audio", "Audio track"));
}
