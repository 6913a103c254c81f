/*
 * Builds the rows of the player's settings menu and of the sub-menus they lead to.
 * `showSettingsMenu` hands `showPanel` a function that calls `settingsRows`; there an `Entry`
 * becomes a row whose action opens a second panel from the entry's own `rows`. Those functions
 * read the current setting when they run, whereas the `value` shown beside an entry is fixed when
 * the entry is made. A choice is written straight to the object that keeps the setting, and
 * objects held by reference must outlive the menu.
 */
#include "player/menus/settings_menu.h"

#include "casting/chromecast.h"
#include "playback/engine/media_boot.h"
#include "player/controls/sleep_timer.h"
#include "player/controls/wall_clock.h"
#include "player/menus/panel.h"
#include "player/party/cast_menu.h"
#include "player/player_session.h"
#include "rooms/party_session.h"
#include "store/setting_keys.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"
#include "ui/texts/format.h"
#include "ui/texts/i18n.h"

#include <array>

namespace {

/// A row for each of `values`.
template <class Values, class Value, class Label, class Set>
MenuRows choices(const Values& values, Value current, Label label, Set set) {
  // `Value` is deduced from `current`, so the listed values are converted to that type before they
  // are compared. The match is exact: a setting that is not in the list leaves no row marked as
  // the current one.
  MenuRows rows;
  for (const Value value : values)
    rows.push_back(choiceRow(label(value), value == current, [set, value] { set(value); }));
  return rows;
}

/// A row of the settings that shows a value and leads to a sub-menu.
struct Entry {
  QString icon;
  QString text;
  QString value;
  QString title; ///< of the sub-menu, where it says more than `text`
  std::function<MenuRows()> rows;
};

/// "+0.25 s"
QString delayText(double seconds, int digits) {
  // Only a positive value gets its sign here. Callers put zero into words before they come to
  // this.
  return (seconds > 0 ? u"+"_qs : QString()) + Format::decimal(seconds, digits) + u" s"_qs;
}

QString secondsText(int seconds) { return u"%1 s"_qs.arg(seconds); }

Entry picture(PlayerSession& session) {
  using Mode = PlayerSession::PictureMode;
  const auto label = [](Mode mode) {
    // Indexed by the mode's number, so the texts must stand in the order of the `PictureMode`
    // enumerators.
    return std::array{I18n::l("Ajusté", "Fit"), u"16:9"_qs, I18n::l("Zoom", "Zoom"),
                      I18n::l("Étirer", "Stretch")}[mode];
  };
  return {.icon = "aspect_ratio",
          .text = I18n::l("Image", "Picture"),
          .value = label(session.pictureMode()),
          .rows = [&session, label] {
            return choices(std::array{Mode::Fit, Mode::Wide, Mode::Zoom, Mode::Stretch},
                           session.pictureMode(), label,
                           [&session](Mode mode) { session.setPictureMode(mode); });
          }};
}

MenuRows volumeRows(PlayerSession& session) {
  // The volume is rounded to a whole percent before it is compared: 124.6 marks the row of 125,
  // while 110 marks none. Rows above 100 also say that they boost.
  MenuRows rows = choices(
      std::array{50, 100, 125, 150, 175, 200}, qRound(session.playback()->volume()),
      [](int percent) { return QString::number(percent) + (percent > 100 ? "%  · boost" : "%"); },
      [&session](int percent) { session.volume().set(percent); });

  EngineTuning& tuning = session.playback()->tuning();
  const bool normalize = tuning.normalizeAudio();
  // The action sets the opposite of the state that was read when the rows were built, so text,
  // mark and action agree.
  rows.push_back(
      choiceRow(normalize ? I18n::l("Normalisation audio : activée", "Audio normalization: on")
                          : I18n::l("Normalisation audio : désactivée", "Audio normalization: off"),
                normalize, [&tuning, normalize] { tuning.setNormalizeAudio(!normalize); }));
  rows.back().look.isSwitch = true;
  const bool passthrough = tuning.passthrough();
  rows.push_back(choiceRow(passthrough ? I18n::l("Passthrough home-cinéma (Atmos/DTS) : activé",
                                                 "Home theater passthrough (Atmos/DTS): on")
                                       : I18n::l("Passthrough home-cinéma (Atmos/DTS) : désactivé",
                                                 "Home theater passthrough (Atmos/DTS): off"),
                           passthrough,
                           [&tuning, passthrough] { tuning.setPassthrough(!passthrough); }));
  rows.back().look.isSwitch = true;
  return rows;
}

Entry volume(PlayerSession& session) {
  return {.icon = "volume_up",
          .text = I18n::l("Volume & audio", "Volume & audio"),
          .value = QString::number(qRound(session.playback()->volume())) + u'%',
          .rows = [&session] { return volumeRows(session); }};
}

Entry audioDelay(EngineTuning& tuning) {
  const auto label = [](double seconds) {
    return seconds == 0 ? I18n::l("Aucun (synchronisé)", "None (synchronized)")
                        : delayText(seconds, 2);
  };
  const double delay = tuning.audioDelay();
  return {.icon = "swap_horiz",
          .text = I18n::l("Décalage audio (sync)", "Audio delay (sync)"),
          .value = delay == 0 ? I18n::l("Aucun", "None") : delayText(delay, 1),
          .title = I18n::l("Décalage audio (synchro son/image)", "Audio delay (audio/video sync)"),
          .rows = [&tuning, label] {
            return choices(std::array{-2.0, -1.0, -0.5, -0.25, 0.0, 0.25, 0.5, 1.0, 2.0},
                           tuning.audioDelay(), label,
                           [&tuning](double seconds) { tuning.setAudioDelay(seconds); });
          }};
}

Entry speed(EngineTuning& tuning) {
  const auto label = [](double rate) {
    // One decimal is enough when the rate is a multiple of a half: 1.5 doubles to 3 and gets one
    // digit, while 1.25 doubles to 2.5, which `int` cuts to 2, and so gets two.
    return Format::decimal(rate, 2 * rate == int(2 * rate) ? 1 : 2) + u'x';
  };
  return {.icon = "speed",
          .text = I18n::l("Vitesse de lecture", "Playback speed"),
          .value = label(tuning.rate()),
          .rows = [&tuning, label] {
            return choices(std::array{0.5, 0.75, 1.0, 1.25, 1.5, 2.0}, tuning.rate(), label,
                           [&tuning](double rate) { tuning.setRate(rate); });
          }};
}

Entry seekStep(Seeking& seeking) {
  return {.icon = "fast_forward",
          .text = I18n::l("Pas d'avance/recul", "Seek step"),
          .value = secondsText(Seeking::step()),
          .title = I18n::l("Pas d'avance/recul (flèches)", "Seek step (arrows)"),
          .rows = [&seeking] {
            return choices(setting::seekSteps, Seeking::step(), secondsText,
                           [&seeking](int seconds) { seeking.setStep(seconds); });
          }};
}

MenuRows decodingRows(EngineTuning& tuning) {
  MenuRows rows = choices(
      std::array{false, true}, tuning.softwareDecode(),
      [](bool software) {
        return software ? I18n::l("Logiciel (dépannage)", "Software (troubleshooting)")
                        : I18n::l("Matériel (recommandé)", "Hardware (recommended)");
      },
      [&tuning](bool software) { tuning.setSoftwareDecode(software); });
  // This row is there only while `d3d11DirectBroken` holds. It is an action and not a state, hence
  // not marked, and its toast asks for a restart of playback because the reset does not reach what
  // already plays.
  if (VideoPath::d3d11DirectBroken())
    rows.push_back(choiceRow(
        I18n::l("Réinitialiser l'accélération matérielle", "Reset hardware acceleration"), false,
        [] {
          VideoPath::resetHardware();
          showToast(I18n::l("Accélération réinitialisée — relance la lecture pour l'appliquer.",
                            "Acceleration reset — restart playback to apply it."));
        }));
  return rows;
}

Entry decoding(EngineTuning& tuning) {
  return {.icon = "memory",
          .text = I18n::l("Décodage", "Decoding"),
          .value = tuning.softwareDecode() ? I18n::l("Logiciel", "Software")
                                           : I18n::l("Matériel", "Hardware"),
          .title = I18n::l("Décodage vidéo", "Video decoding"),
          .rows = [&tuning] { return decodingRows(tuning); }};
}

Entry wallClock() {
  const auto label = [](bool on) {
    return on ? I18n::l("Oui (horloge en surimpression)", "Yes (clock overlay)")
              : I18n::l("Non", "No");
  };
  return {.icon = "schedule",
          .text = I18n::l("Afficher l'heure", "Show clock"),
          .value = WallClock::isOn() ? I18n::l("Oui", "Yes") : label(false),
          .rows = [label] {
            return choices(std::array{false, true}, WallClock::isOn(), label, WallClock::setOn);
          }};
}

Entry sleeping(SleepTimer& timer) {
  const auto label = [](int minutes) {
    return minutes == 0 ? I18n::l("Désactivée", "Off") : u"%1 min"_qs.arg(minutes);
  };
  // Only a real span is confirmed by a toast; zero, which the label calls off, is passed on
  // silently.
  const auto set = [&timer](int minutes) {
    timer.set(minutes);
    if (minutes > 0) showToast(I18n::l("Arrêt dans %1 min", "Stopping in %1 min").arg(minutes));
  };
  return {.icon = "bedtime",
          .text = I18n::l("Minuterie sommeil", "Sleep timer"),
          .rows = [&timer, label, set] {
            return choices(std::array{0, 15, 30, 45, 60, 90}, timer.minutes(), label, set);
          }};
}

// `playback` must be alive on entry, as it is used before the first check. After each wait it is
// tested again, since the player may have closed meanwhile.
QCoro::Task<> showTechnicalInfo(QPointer<Playback> playback) {
  const QPointer asker(Pages::get().top());
  const auto rows = co_await playback->stats().technicalRows();
  // The rows may come late. The page opens only if the one on top is still the one that was there
  // when they were asked for, so it does not come up over something else.
  if (!playback || !asker || asker != Pages::get().top()) co_return;

  QVariantList facts;
  for (const auto& row : rows) facts << QVariantMap{{"label", row.label}, {"value", row.value}};
  const QVariantMap properties{{"facts", facts}, {"overlayShown", playback->stats().isShown()}};
  // An answer that does not convert to true, such as an empty one, leaves the overlay as it is.
  const QVariant toggle = co_await Pages::get().open(u"technical_info"_qs, properties);
  if (playback && toggle.toBool()) playback->stats().toggle();
}

QString castTarget() {
  const Chromecast& cast = Chromecast::get();
  // A running cast whose device has no name still needs a value, so it reads as connected. In the
  // other cases the name is passed on as it is.
  return cast.isCasting() && cast.deviceName().isEmpty() ? I18n::l("Connecté", "Connected")
                                                         : cast.deviceName();
}

MenuRows settingsRows(PlayerSession& session, SleepTimer& sleepTimer) {
  Playback& playback = *session.playback();
  EngineTuning& tuning = playback.tuning();
  MenuRows rows;
  // The entry is copied into the action, since the one passed in is a temporary that is gone
  // before the row is chosen. `opens` makes `showPanel` keep this menu below the sub-menu.
  const auto add = [&](const Entry& entry) {
    rows.push_back({{.icon = entry.icon, .text = entry.text, .value = entry.value, .opens = true},
                    [&session, entry] {
                      showPanel(session, entry.title.isEmpty() ? entry.text : entry.title,
                                entry.rows);
                    }});
  };
  add(picture(session));
  add(volume(session));
  add(audioDelay(tuning));
  // A live stream offers neither speed nor seek step, and further down no party and no sleep
  // timer.
  if (!playback.isLive()) {
    add(speed(tuning));
    add(seekStep(*session.seeking()));
  }
  // The party and cast rows leave `opens` unset, so `showPanel` does not make them keep the menu
  // open.
  if (!playback.isLive() && PartySession::isOffered())
    rows.push_back(
        {{.icon = "group",
          .text = u"Watch party"_qs,
          .value = session.party()->isActive() ? I18n::l("Active", "Active") : QString()},
         [&session] { detach(session.party()->host()); }});
  if (Chromecast::isOffered())
    rows.push_back({{.icon = "cast", .text = u"Chromecast"_qs, .value = castTarget()},
                    [&session] { detach(showCastMenu(&session)); }});
  add(decoding(tuning));
  add(wallClock());
  if (!playback.isLive()) add(sleeping(sleepTimer));
  if (playback.isExternalAvailable())
    rows.push_back({{.icon = "open_in_new",
                     .text = I18n::l("Ouvrir dans un autre lecteur", "Open in another player")},
                    [&playback] { playback.openExternal(); }});
  // With `opens` set, the menu stays below the page that `showTechnicalInfo` opens.
  rows.push_back({{.icon = "info",
                   .text = I18n::l("Infos techniques", "Technical information"),
                   .opens = true},
                  [&playback] { detach(showTechnicalInfo(&playback)); }});
  return rows;
}

} // namespace

// `showPanel` watches `session` alone, so `sleepTimer` must live at least as long as the session.
void showSettingsMenu(PlayerSession& session, SleepTimer& sleepTimer) {
  showPanel(session, I18n::l("Réglages", "Settings"),
            [&session, &sleepTimer] { return settingsRows(session, sleepTimer); });
}
