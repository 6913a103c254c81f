/*
 * Offers the audio and subtitle tracks of a `TrackChoice` as menus. Both pass `showPanel` a
 * function that lets `trackRows` read the tracks and the selected id at that moment, and a chosen
 * row goes back through `choose`. The subtitle menu adds a row for style and, where a client is
 * configured, one for an online search.
 */
#include "player/menus/track_menus.h"

#include "player/menus/panel.h"
#include "player/subtitles/online_subtitles.h"
#include "player/tracks/audio_description.h"
#include "player/tracks/track_choice.h"
#include "player/tracks/track_languages.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

namespace {

using enum EngineTrack::Type;

QString labelOf(const EngineTrack& track) {
  if (track.type == Subtitle && track.id == u"no") return I18n::l("Désactivés", "Off");
  const QString label = playbackTrackLabel(track);
  // The note on audio description is added only where the title does not already say it.
  if (track.type != Audio || !track.visualImpaired || AudioDescription::isNamedIn(track.title))
    return label;
  return label + u" · "_qs + I18n::l("Audiodescription", "Audio description");
}

MenuRows trackRows(TrackChoice& choice, EngineTrack::Type type) {
  const QList<EngineTrack> real = choice.tracks().of(type);
  // Returning no rows, not even the pseudo tracks, lets `showPanel` say that nothing is available;
  // the subtitle menu still has its style row.
  if (real.isEmpty()) return {};
  const QList<EngineTrack> pseudo{{.type = type, .id = "auto"}, {.type = type, .id = "no"}};
  const QString selected = choice.tracks().selectedId(type);
  MenuRows rows;
  for (const EngineTrack& track : pseudo + real)
    rows.push_back(choiceRow(labelOf(track), track.id == selected,
                             [&choice, track] { choice.choose(track); }));
  return rows;
}

} // namespace

void showAudioMenu(TrackChoice& choice) {
  showPanel(choice, I18n::l("Piste audio", "Audio track"),
            [&choice] { return trackRows(choice, Audio); });
}

void showSubtitleMenu(TrackChoice& choice, OnlineSubtitles& online) {
  const MenuRow style{
      {.icon = "text_fields", .text = I18n::l("Style & synchro…", "Style & sync…")}, [&choice] {
        Pages::get().push(u"subtitle_style"_qs, {{"tracks", QVariant::fromValue(&choice)}});
      }};
  // Only `choice` guards this menu, so `online` must live as long as it does.
  showPanel(choice, I18n::l("Sous-titres", "Subtitles"), [&choice, &online, style] {
    MenuRows rows = trackRows(choice, Subtitle);
    rows.insert(rows.begin(), style);
    if (const auto client = OpenSubtitles::fromSettings(); client.isConfigured())
      rows.push_back({{.icon = "public",
                       .text = I18n::l("Chercher en ligne (OpenSubtitles)…",
                                       "Search online (OpenSubtitles)…")},
                      [&online, client] { detach(online.search(client)); }});
    return rows;
  });
}
