#include "player/subtitles/online_subtitles.h"

#include "base/charset.h"
#include "base/files.h"
#include "diagnostics/telemetry.h"
#include "media/quality.h"
#include "playback/play_request.h"
#include "player/menus/panel.h"
#include "player/tracks/track_choice.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/i18n.h"

QCoro::Task<> OnlineSubtitles::search(OpenSubtitles client) {
  const auto alive = _life.now();
  // The service wants the codes without the spaces that people type between them.
  const QString languages = Store::get().settings().get(setting::osLang).remove(u' ');
  const QString title = Quality::cleanTitle(_request.item ? _request.item->name : _request.title);
  const auto found = co_await runWithSpinner(
      client.search(title, languages),
      {.label = I18n::l("Recherche de sous-titres…", "Searching for subtitles…")});
  if (!alive() || found.cancelled) co_return;

  Telemetry::event(u"subs_search"_qs, {{"found", found.value->size()}});
  if (found.value->isEmpty())
    co_return showToast(I18n::l("Aucun sous-titre trouvé (ou clé/identifiants invalides).",
                                "No subtitle found (or the key/credentials are invalid)."));
  MenuRows rows;
  for (const SubResult& result : *found.value)
    rows.push_back({{.text = result.label}, [=, this] { detach(load(client, result)); }});
  showPanel(*this, I18n::l("Sous-titres en ligne", "Online subtitles"), [rows] { return rows; });
}

QCoro::Task<> OnlineSubtitles::load(OpenSubtitles client, SubResult chosen) {
  const auto alive = _life.now();
  showToast(I18n::l("Téléchargement du sous-titre…", "Downloading the subtitle…"));
  const auto file = co_await client.download(chosen.fileId);
  if (!alive()) co_return;
  if (!file)
    co_return showToast(I18n::l("Téléchargement impossible (quota atteint ?).",
                                "Download failed (quota reached?)."));

  const auto path = keep(chosen.fileId, *file);
  const bool added = path && co_await _tracks.addSubtitles({*path, chosen.label, chosen.language});
  if (!alive()) co_return;
  showToast(added ? I18n::l("Sous-titre chargé ✓", "Subtitle loaded ✓")
                  : I18n::l("Ce sous-titre est illisible.", "This subtitle can't be read."));
}

std::optional<QString> OnlineSubtitles::keep(qint64 fileId, const QByteArray& file) {
  if (!_folder) _folder.emplace();
  if (!_folder->isValid()) return std::nullopt;
  const QString path = _folder->filePath(u"%1.srt"_qs.arg(fileId));
  // For one damaged letter near its beginning the engine takes a whole file for another charset.
  const QByteArray text = looksLikeUtf8(file) ? QString::fromUtf8(file).toUtf8() : file;
  return Files::writeAtomic(path, text) ? std::optional(path) : std::nullopt;
}
