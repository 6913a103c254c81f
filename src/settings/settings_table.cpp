#include "settings/settings_table.h"

#include "account/user_account.h"
#include "ambience/ambience_pages.h"
#include "ambience/weather/weather_place_search.h"
#include "base/endpoints.h"
#include "catalog/catalog_refresh.h"
#include "diagnostics/diag_consent.h"
#include "diagnostics/telemetry.h"
#include "downloads/downloads.h"
#include "guide/xmltv/guide_settings.h"
#include "library/history/viewing_history.h"
#include "pins/pin_question.h"
#include "profiles/profile_editor.h"
#include "relay/relay_switch.h"
#include "settings/account_lines.h"
#include "settings/kids_categories.h"
#include "store/store.h"
#include "taste/taste_profile.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"
#include "ui/texts/languages.h"
#include "update/update_service.h"

#include <QDesktopServices>

namespace {

using Options = Setting::Options;

Setting pageLink(const QString& page, const Setting::Words& words,
                 const QVariantMap& properties = {}) {
  return Setting::action(page, words, [=] { Pages::get().push(page, properties); });
}

Options numbers(const QList<int>& values, const QString& pattern, Options before = {}) {
  for (const int value : values) before.push_back({value, pattern.arg(value)});
  return before;
}

Options languages(const Setting::Option& before) {
  Options options{before};
  for (const Language& language : Language::all())
    options.push_back({language.code.toString(), language.ownName.toString()});
  return options;
}

Options dailyMinutes(Options before = {}) {
  before.push_back({0, I18n::l("Sans limite", "No limit")});
  return numbers({30, 60, 120}, I18n::l("%1 minutes", "%1 minutes"), before);
}

void editOwnProfile() {
  if (const Profile* profile = Store::get().profiles().current()) detach(editProfile(*profile));
}

void clearTaste() {
  TasteProfile::reset();
  showToast(I18n::l("Profil de goût effacé.", "Taste profile cleared."));
}

SettingList viewingAndTaste() {
  SettingList lines{
      Setting::heading("viewing", I18n::l("Statistiques", "Statistics")),
      pageLink("stats", {I18n::l("Mes statistiques", "My statistics"),
                         I18n::l("Records, badges et bilan de l'année",
                                 "Records, badges and the year in review")}),
  };
  if (Endpoints::get().hasBackend()) lines << pageLink("rank", {I18n::l("Mon rang", "My rank")});
  return lines << Setting::heading("taste", I18n::l("Profil de goût", "Taste profile"))
               << pageLink("taste_match", {I18n::l("Affiner mes goûts", "Fine-tune my taste")})
               << Setting::action("clear_taste",
                                  {I18n::l("Effacer mon profil de goût", "Clear my taste profile")},
                                  clearTaste);
}

QCoro::Task<> stopAskingWhoIsWatching() {
  if (co_await askAnAdult(PinQuestion::toChangeLimits()))
    Store::get().settings().set(setting::askProfile, false);
}

Setting askWhoIsWatching() {
  Setting line =
      Setting::toggle(setting::askProfile,
                      {I18n::l("Demander qui regarde au démarrage", "Ask who's watching at start"),
                       I18n::l("Sinon, le dernier profil s'ouvre sans son code PIN",
                               "Otherwise the last profile opens without its PIN")});
  if (line.row.checked) line.activate = [] { detach(stopAskingWhoIsWatching()); };
  return line;
}

SettingList profile() {
  const Profile* current = Store::get().profiles().current();
  const SettingList lines{
      Setting::heading("profile", current ? current->name : I18n::l("Profil", "Profile")),
      Setting::action("edit_profile",
                      {I18n::l("Modifier le profil", "Edit profile"),
                       I18n::l("Nom, avatar et code PIN", "Name, avatar and PIN")},
                      editOwnProfile),
      Setting::action(
          "switch_profile",
          {I18n::l("Changer de profil", "Switch profile"),
           I18n::l("Aussi pour ajouter et gérer les profils", "Also to add and manage profiles")},
          [] { Store::get().profiles().resetSelection(); }),
      Setting::heading("household", I18n::l("Pour tous les profils", "For all profiles")),
      Setting::choice(setting::lang, {I18n::l("Langue", "Language")},
                      languages({"auto", I18n::l("Celle du système", "The system's")})),
      askWhoIsWatching(),
      Setting::heading("notices", I18n::l("Notifications", "Notifications")),
      Setting::toggle(setting::notifNewEpisodes, {I18n::l("Nouveaux épisodes des séries suivies",
                                                          "New episodes of followed series")}),
      Setting::toggle(setting::notifQuality,
                      {I18n::l("Film de ma liste passé en 4K", "My-list film now in 4K")}),
  };
  return lines + viewingAndTaste() + accountLines();
}

Setting comfortMode() {
  Setting line = Setting::action(setting::comfortMode.name,
                                 {I18n::l("Mode confort", "Comfort mode"),
                                  I18n::l("Texte plus grand, fort contraste, sans animations",
                                          "Larger text, high contrast, no animations")},
                                 [] { detach(showComfortPreview()); });
  line.row.value = Store::get().settings().get(setting::comfortMode) ? I18n::l("Activé", "On")
                                                                     : I18n::l("Désactivé", "Off");
  return line;
}

Setting weatherPlace() {
  Setting line =
      pageLink("weather_place", {I18n::l("Météo sur l'accueil", "Weather on the home screen")});
  line.row.value = WeatherPlaceSearch::storedLabel();
  return line;
}

SettingList devices() {
  if (!Endpoints::get().hasBackend()) return {};
  return {Setting::heading("devices", I18n::l("Appareils", "Devices")),
          pageLink("party", {I18n::l("Appareils & foyer", "Devices & household"),
                             I18n::l("Télécommande, envoi sur la TV, watch party",
                                     "Remote, send to the TV, watch party")})};
}

SettingList display() {
  Settings& settings = Store::get().settings();
  return {
      Setting::heading("colours", I18n::l("Couleurs", "Colours")),
      Setting::palettes(),
      Setting::heading("text", I18n::l("Texte et images", "Text and pictures")),
      Setting::choice(
          setting::uiMode, {I18n::l("Apparence", "Appearance")},
          {{"dark", I18n::l("Sombre", "Dark")},
           {"light", I18n::l("Claire", "Light")},
           {"auto", I18n::l("Claire le jour, sombre le soir", "Light by day, dark at night")}}),
      Setting::choice(setting::posterSize, {I18n::l("Taille des affiches", "Poster size")},
                      {{"s", I18n::l("Petite", "Small")},
                       {"m", I18n::l("Normale", "Normal")},
                       {"l", I18n::l("Grande", "Large")}}),
      Setting::choice(setting::textScale, {I18n::l("Taille du texte", "Text size")},
                      {{1.0, I18n::l("Normale", "Normal")},
                       {1.15, I18n::l("Grande", "Large")},
                       {1.3, I18n::l("Très grande", "Very large")}}),
      Setting::choice("perf_mode", {I18n::l("Effets et animations", "Effects and animations")},
                      {{"auto", I18n::l("Automatique", "Automatic")},
                       {"high", I18n::l("Tous", "All")},
                       {"low", I18n::l("Réduits, pour un PC lent", "Reduced, for a slow PC")}},
                      settings.get(setting::perfMode),
                      [&settings](const Json& mode) {
                        settings.set(setting::perfMode, json::text(mode));
                        settings.remove(setting::perfDegraded);
                      }),
      Setting::toggle(setting::ambientAccent,
                      {I18n::l("Couleurs de l'affiche", "Poster colours"),
                       I18n::l("La fiche d'un film prend la couleur de son affiche",
                               "A film's page takes the colour of its poster")}),
      Setting::toggle(setting::homeImmersive,
                      {I18n::l("Accueil immersif", "Immersive home"),
                       I18n::l("L’image du titre sélectionné remplit l’écran",
                               "The selected title's picture fills the screen")}),
      Setting::heading("comfort", I18n::l("Confort", "Comfort")),
      comfortMode(),
      Setting::toggle(setting::focusStrong,
                      {I18n::l("Cadre de sélection très visible", "Very visible focus frame")}),
      Setting::heading("ambience", I18n::l("Ambiance", "Ambience")),
      Setting::toggle(setting::filmGrain, {I18n::l("Grain de pellicule", "Film grain")}),
      Setting::choice(setting::screensaverMin, {I18n::l("Économiseur d'écran", "Screensaver")},
                      numbers({5, 10, 20}, I18n::l("Après %1 minutes", "After %1 minutes"),
                              {{0, I18n::l("Désactivé", "Off")}})),
      weatherPlace(),
  };
}

Options startScreens() {
  return {{"home", I18n::l("Accueil", "Home")},
          {"films", I18n::l("Films", "Films")},
          {"live", I18n::l("TV en direct", "Live TV")},
          {"last", I18n::l("Le dernier ouvert", "The last one opened")}};
}

Options lastSlots() {
  return {{"suggestions", I18n::l("Découvrir", "Discover")},
          {"favoris", I18n::l("Bibliothèque", "Library")},
          {"multiscreen", I18n::l("Multi-écran", "Multiscreen")},
          {"sports", I18n::l("Sports", "Sports")}};
}

SettingList navigation() {
  return {
      Setting::heading("bar", I18n::l("Menu", "Menu")),
      Setting::choice(setting::navStyle, {I18n::l("Disposition", "Layout")},
                      {{"capsule", I18n::l("Barre en haut", "Top bar")},
                       {"sidebar", I18n::l("Barre latérale", "Sidebar")}}),
      Setting::toggle(setting::uiClock,
                      {I18n::l("Horloge dans la barre du haut", "Clock in the top bar")}),
      Setting::choice(setting::startScreen, {I18n::l("Écran de démarrage", "Start screen")},
                      startScreens()),
      Setting::choice(setting::navLastSlot,
                      {I18n::l("Dernière entrée de la barre du haut", "Last item of the top bar")},
                      lastSlots()),
      Setting::heading("remote", I18n::l("Télécommande", "Remote control")),
      Setting::toggle(setting::doubleBack, {I18n::l("Appuyer deux fois sur Retour pour quitter",
                                                    "Press Back twice to exit")}),
  };
}

SettingList playback() {
  SettingList lines{
      Setting::heading("player", I18n::l("Lecteur", "Player")),
      Setting::choice(setting::seekStep,
                      {I18n::l("Pas d'avance/recul (flèches)", "Seek step (arrows)")},
                      numbers({setting::seekSteps.begin(), setting::seekSteps.end()}, "%1 s")),
      Setting::toggle(setting::autoplayNext,
                      {I18n::l("Enchaîner les épisodes", "Play the next episode automatically")}),
      Setting::toggle(setting::playerShowClock, {I18n::l("Afficher l'heure", "Show clock")}),
      Setting::choice(setting::playerSoftwareDecode, {I18n::l("Décodage vidéo", "Video decoding")},
                      {{false, I18n::l("Matériel (recommandé)", "Hardware (recommended)")},
                       {true, I18n::l("Logiciel (dépannage)", "Software (troubleshooting)")}}),
      Setting::heading("versions",
                       I18n::l("Films en plusieurs versions", "Films in several versions")),
      Setting::choice(setting::maxQuality, {I18n::l("Qualité maximale", "Highest quality")},
                      {{"auto", I18n::l("Sans limite", "No limit")},
                       {"1080", "1080p"},
                       {"720", "720p"},
                       {"sd", "SD"}}),
      Setting::choice(setting::prefLang, {I18n::l("Version préférée", "Preferred version")},
                      {{"any", I18n::l("Peu importe", "Any")},
                       {"vf", I18n::l("Doublée en français", "Dubbed in French")},
                       {"vo", I18n::l("Version originale", "Original version")}}),
      Setting::heading("live", I18n::l("TV en direct", "Live TV")),
      Setting::toggle(setting::liveMosaic,
                      {I18n::l("Chaînes en mosaïque", "Channels as a mosaic")}),
      Setting::toggle(
          setting::liveTimeshift,
          {I18n::l("Longues pauses en direct", "Long pauses on live TV"),
           I18n::l(
               "Garde le direct sur le disque, sauf en mode confort ou avec les effets réduits",
               "Keeps the stream on the disk, except in comfort mode or with reduced effects")}),
      Setting::heading("sound", I18n::l("Son", "Sound")),
      Setting::choice(setting::prefAudioLang,
                      {I18n::l("Langue audio préférée", "Preferred audio language")},
                      languages({"", I18n::l("Automatique", "Automatic")})),
      Setting::toggle(setting::preferAd, {I18n::l("Préférer l’audiodescription quand elle existe",
                                                  "Prefer audio description when available")}),
      Setting::toggle(setting::audioNormalize,
                      {I18n::l("Normaliser le volume", "Normalize volume")}),
      Setting::toggle(
          setting::audioPassthrough,
          {I18n::l("Laisser l'ampli décoder le son", "Let the receiver decode the sound"),
           I18n::l("Dolby et DTS passent tels quels", "Dolby and DTS are passed through")}),
  };
  if (RelaySwitch::on())
    lines.insert(
        std::ranges::find(lines, u"#live"_qs, [](const Setting& it) { return it.row.key; }),
        Setting::toggle(
            setting::preloadBg,
            {I18n::l("Précharger en arrière-plan", "Pre-buffer in the background"),
             I18n::l("Les titres à reprendre et l’épisode suivant démarrent sans attendre",
                     "Titles to continue and the next episode start at once")}));
  return lines;
}

SettingList subtitles() {
  return {
      Setting::heading("subtitles", I18n::l("Sous-titres", "Subtitles")),
      Setting::choice(setting::prefSubLang, {I18n::l("Langue préférée", "Preferred language")},
                      languages({"", I18n::l("Sans sous-titres", "No subtitles")})),
      Setting::heading("style", I18n::l("Style", "Style")),
      Setting::choice(setting::subScale, {I18n::l("Taille", "Size")},
                      {{0.8, "80 %"},
                       {0.9, "90 %"},
                       {1.0, "100 %"},
                       {1.25, "125 %"},
                       {1.5, "150 %"},
                       {2.0, "200 %"}}),
      Setting::choice(setting::subColor, {I18n::l("Couleur", "Colour")},
                      {{"ffffff", I18n::l("Blanc", "White")},
                       {"f5f1e6", I18n::l("Ivoire", "Ivory")},
                       {"f7e14c", I18n::l("Jaune", "Yellow")},
                       {"7fe7ff", I18n::l("Bleu", "Blue")},
                       {"8cff9e", I18n::l("Vert", "Green")}}),
      Setting::choice(setting::subWeight, {I18n::l("Épaisseur", "Weight")},
                      {{500, I18n::l("Fine", "Thin")},
                       {600, I18n::l("Normale", "Normal")},
                       {700, I18n::l("Grasse", "Bold")}}),
      Setting::choice(setting::subPos, {I18n::l("Position", "Position")},
                      {{24.0, I18n::l("En bas", "At the bottom")},
                       {72.0, I18n::l("Un peu plus haut", "A little higher")},
                       {136.0, I18n::l("Bien plus haut", "Much higher")}}),
      Setting::toggle(setting::subBg,
                      {I18n::l("Fond derrière le texte", "Background behind the text")}),
      Setting::heading("online", I18n::l("Sous-titres en ligne", "Online subtitles")),
      Setting::text(
          setting::osKey,
          {I18n::l("Clé d'API OpenSubtitles", "OpenSubtitles API key"),
           I18n::l("Avec une clé et un compte, le lecteur cherche des sous-titres en ligne",
                   "With a key and an account, the player searches online for subtitles")}),
      Setting::text(setting::osUser, {I18n::l("Identifiant", "Username")}),
      Setting::text(setting::osPass, {I18n::l("Mot de passe", "Password")}),
      Setting::text(setting::osLang, {I18n::l("Langues à chercher", "Languages to search"),
                                      I18n::l("Des codes séparés par des virgules : fr,en",
                                              "Codes separated by commas: fr,en")}),
  };
}

SettingList ofSource(const Source& source) {
  return {
      Setting::heading("source_" + source.id, Store::get().sources().labelOf(source)),
      Setting::sourceSummary(source.id),
      Setting::action("guide_" + source.id, {externalGuideLabel()},
                      [source] { detach(editExternalGuide(source)); }),
  };
}

QCoro::Task<> clearCatalogCaches() {
  co_await CatalogRefresh::clearCaches(Store::get().sources().currentId());
  showToast(I18n::l("Cache vidé.", "Cache cleared."));
}

SettingList sources() {
  SettingList lines{
      Setting::heading("sources", I18n::l("Sources", "Sources")),
      pageLink("sources", {I18n::l("Mes sources", "My sources"),
                           I18n::l("Ajouter, tester, choisir ou retirer une source",
                                   "Add, test, choose or remove a source")}),
      pageLink("source", {I18n::l("Ajouter une source", "Add a source")}, {{"canGoBack", true}}),
      Setting::toggle(
          setting::searchAllSources,
          {I18n::l("Chercher dans toutes les sources", "Search all sources"),
           I18n::l("Une recherche trouve aussi les films et séries de tes autres sources",
                   "A search also finds the films and series of your other sources")}),
      Setting::action("clear_caches",
                      {I18n::l("Vider le cache du catalogue", "Clear the catalog cache"),
                       I18n::l("Les films et séries de la source actuelle seront rechargés",
                               "The current source's films and series will be loaded again")},
                      [] { detach(clearCatalogCaches()); }),
  };
  for (const Source& source : Store::get().sources().all()) lines += ofSource(source);
  return lines;
}

SettingList ofChild(const Profile& child) {
  const QString id = child.id;
  const auto own = Store::get().screenTime().limitOverride(id);
  return {
      Setting::heading("child_" + id, child.name),
      Setting::action("categories_" + id, {I18n::l("Catégories permises", "Allowed categories")},
                      [child] { detach(chooseKidsCategories(child)); }),
      Setting::choice(
          "minutes_" + id, {I18n::l("Son temps d'écran", "Their screen time")},
          dailyMinutes({{nullptr, I18n::l("Comme pour tous les enfants", "As for all children")}}),
          own ? Json(*own) : Json(),
          [id](const Json& minutes) {
            Store::get().screenTime().setLimitOverride(id, json::integer(minutes));
          }),
  };
}

Setting ageLimitOf(const Profile& profile) {
  ParentalRules& rules = Store::get().parental();
  return Setting::choice("age_" + profile.id, {profile.name},
                         numbers({7, 10, 12, 14, 16}, I18n::l("Jusqu'à %1 ans", "Up to age %1"),
                                 {{0, I18n::l("Sans limite", "No limit")}}),
                         rules.ageLimit(profile.id), [&rules, id = profile.id](const Json& age) {
                           rules.setAgeLimit(id, int(json::integer(age).value_or(0)));
                         });
}

SettingList warningsOfOpenProfiles() {
  if (!Store::get().parental().hasAdultPin())
    return {Setting::info(
        "no_pin",
        {I18n::l("Sans code PIN sur un profil adulte, un enfant peut changer ces réglages.",
                 "Without a PIN on an adult's profile, a child can change these settings.")})};
  SettingList lines;
  for (const Profile& profile : Store::get().profiles().all())
    if (!profile.kids && profile.pin.isEmpty() && Store::get().parental().ageLimit(profile.id) == 0)
      lines << Setting::info(
          "no_pin_" + profile.id,
          {I18n::l("« %1 » n'a pas de code PIN : un enfant peut y regarder sans limite.",
                   "“%1” has no PIN: a child can watch there without limits.")
               .arg(profile.name)});
  return lines;
}

SettingList parental() {
  Store& store = Store::get();
  SettingList lines{
      Setting::heading("kids", I18n::l("Pour tous les profils enfant", "For all kids profiles")),
      Setting::choice(setting::kidsCurfew, {I18n::l("Heure du coucher", "Bedtime")},
                      numbers({20, 21, 22}, I18n::l("De %1 h à 6 h", "From %1:00 to 6:00"),
                              {{0, I18n::l("Sans limite", "No limit")}})),
      Setting::choice(setting::kidsDailyMinutes,
                      {I18n::l("Temps d'écran par jour", "Screen time per day")}, dailyMinutes()),
      Setting::choice(setting::kidsEpisodeLimit, {I18n::l("Épisodes par jour", "Episodes per day")},
                      numbers({2, 3, 4, 5}, I18n::l("%1 épisodes", "%1 episodes"),
                              {{0, I18n::l("Sans limite", "No limit")}})),
  };
  for (const Profile& profile : store.profiles().all())
    if (profile.kids) lines += ofChild(profile);
  // Only the movie database tells a title's rating.
  if (Endpoints::get().hasBackend()) {
    lines << Setting::heading(
        "ages", I18n::l("Limite d'âge des films et séries", "Age limit for films and series"));
    for (const Profile& profile : store.profiles().all()) lines << ageLimitOf(profile);
  }
  return warningsOfOpenProfiles() + lines; // first: no key scrolls to a line without an action
}

SettingList downloads() {
  Downloads& queue = Downloads::get();
  return {
      Setting::heading("downloads", I18n::l("Téléchargements", "Downloads")),
      Setting::action(
          "view_downloads",
          {I18n::l("Voir mes téléchargements", "View my downloads"),
           I18n::l("Films, épisodes et enregistrements", "Films, episodes and recordings")},
          [] { Pages::get().push("downloads"); }),
      Setting::toggle("wifi_only",
                      {I18n::l("Télécharger en Wi-Fi uniquement", "Download on Wi-Fi only"),
                       I18n::l("Ou par câble : jamais sur une connexion mobile",
                               "Or by cable: never on a mobile connection")},
                      queue.wifiOnly(), [](bool on) { Downloads::get().setWifiOnly(on); }),
      Setting::toggle("auto_delete", {I18n::l("Supprimer une fois regardé", "Delete once watched")},
                      queue.autoDeleteWatched(),
                      [](bool on) { Downloads::get().setAutoDeleteWatched(on); }),
  };
}

SettingList privacy() {
  SettingList lines{
      Setting::heading("privacy", I18n::l("Confidentialité", "Privacy")),
  };
  if (Endpoints::get().hasBackend())
    lines << Setting::toggle("telemetry",
                             {I18n::l("Partager les diagnostics", "Share diagnostics"),
                              I18n::l("Rapports de plantage et statistiques d'usage",
                                      "Crash reports and usage statistics")},
                             Store::get().settings().get(setting::telemetry), DiagConsent::answer);
  lines << Setting::action("clear_history", {I18n::l("Effacer l'historique", "Clear the history")},
                           [] { detach(askToClearHistory()); });
  if (const QString policy = DiagConsent::policyUrl(); !policy.isEmpty())
    lines << Setting::action("policy", {I18n::l("Politique de confidentialité", "Privacy policy")},
                             [policy] { QDesktopServices::openUrl(policy); });
  return lines + backupLines();
}

SettingList help() {
  SettingList lines = {
      Setting::heading("help", I18n::l("Aide", "Help")),
      pageLink("remote_help", {I18n::l("Touches de la télécommande", "Remote control keys")}),
      pageLink("keyboard_help", {I18n::l("Raccourcis clavier", "Keyboard shortcuts")}),
      pageLink("system_status", {I18n::l("État du système", "System status")}),
  };
  if (Endpoints::get().hasBackend())
    lines << pageLink("support",
                      {I18n::l("Assistance", "Support"),
                       I18n::l("Signaler un problème ou proposer une idée",
                               "Report a problem or suggest an idea")},
                      {{"token", UserAccount::get().token()}})
          << pageLink("release_notes", {I18n::l("Notes de version", "Release notes")});
  lines << Setting::info("version", {I18n::l("Version", "Version")}, Telemetry::appVersion());
  if (UpdateService::get().canUpdate())
    lines << Setting::action(
        "update", {I18n::l("Rechercher une mise à jour", "Check for an update")},
        [] { detach(UpdateService::get().checkAndTell(UserAccount::get().token())); });
  return lines;
}

} // namespace

std::vector<SettingsCategory> settingsTable() {
  return {
      {"profile", "person", I18n::l("Profil et langue", "Profile & language"),
       [] { return profile() + devices(); }},
      {"display", "palette", I18n::l("Affichage", "Display"), display},
      {"navigation", "settings_remote", I18n::l("Navigation", "Navigation"), navigation},
      {"playback", "play_circle", I18n::l("Lecture", "Playback"), playback},
      {"subtitles", "subtitles", I18n::l("Sous-titres", "Subtitles"), subtitles},
      {"downloads", "download", I18n::l("Téléchargements", "Downloads"), downloads},
      {"sources", "dns", I18n::l("Sources", "Sources"), sources},
      {"parental", "child_care", I18n::l("Contrôle parental", "Parental controls"), parental, true},
      {"privacy", "shield", I18n::l("Confidentialité et sauvegarde", "Privacy & backup"), privacy},
      {"help", "help", I18n::l("Aide", "Help"), help},
  };
}
