/*
 * Turns what `StorageReports` and the source list know about damaged or unwritable storage into
 * toasts. At the call it shows one message at most, for the gravest trouble found at start. After
 * that it stays connected to `savingFailed` and tells of failed writes, spaced out and silent
 * during playback. The only state is the time of the last such toast, which lives inside the
 * connected lambda.
 */
#include "app/storage_notices.h"

#include "store/playback_presence.h"
#include "store/storage/storage_reports.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/pages/pages.h"
#include "ui/texts/i18n.h"

namespace {

using Trouble = StorageReports::Trouble;

/// Or the form for a first source would come without a word.
QString whySourcesAreMissing() {
  // The keyring comes first because its remedy differs: once it is unlocked the sources are back,
  // while the other text suggests adding them again.
  if (StorageReports::get().has(Trouble::KeyringLocked))
    return I18n::l("Tes sources enregistrées sont inaccessibles. Déverrouille le "
                   "trousseau de clés du système, puis relance Tavlo.",
                   "Your saved sources can't be opened. Unlock the system's keyring, "
                   "then start Tavlo again.");
  return I18n::l("Tes sources enregistrées sont illisibles : leur fichier est endommagé ou "
                 "inaccessible. Relance Tavlo, ou ajoute-les à nouveau.",
                 "Your saved sources can't be read: their file is damaged or out of reach. Start "
                 "Tavlo again, or add them anew.");
}

/// The gravest; empty when all is well.
QString troubleAtStart() {
  const StorageReports& reports = StorageReports::get();
  const SourceList& sources = Store::get().sources();
  // Both conditions are needed: if the list has any source, the form for a first source isn't the
  // issue and the checks below decide.
  if (sources.isLockedAway() && sources.all().isEmpty()) return whySourcesAreMissing();
  // The order of the checks is the order of gravity, and the first hit ends the search. With both
  // `PreferencesLost` and `SecretsFromCopy` reported, only the lost settings are told.
  if (reports.has(Trouble::PreferencesLost))
    return I18n::l("Le fichier des réglages était endommagé : profils, favoris et réglages n'ont "
                   "pas pu être relus.",
                   "The settings file was damaged: profiles, favorites and settings could not be "
                   "read back.");
  if (reports.has(Trouble::PreferencesFromBackup))
    return I18n::l("Le fichier des réglages était endommagé. Sa copie le remplace : tes dernières "
                   "modifications peuvent manquer.",
                   "The settings file was damaged. Its backup takes its place: your latest changes "
                   "may be missing.");
  if (reports.has(Trouble::SecretsFromCopy))
    return I18n::l("Un fichier d'identifiants était endommagé. Il a été restauré depuis sa copie.",
                   "A file of saved logins was damaged. It was restored from its copy.");
  return {};
}

} // namespace

// A second call would add a second connection with its own `toldAt`, and so show the same failure
// twice.
void tellOfStorageTroubles() {
  if (const QString trouble = troubleAtStart(); !trouble.isEmpty())
    showToast({.text = trouble, .duration = 30s, .icon = "warning"});

  // A player saves its place every few seconds, and so does a change of section: not each is told.
  QObject::connect(
      &StorageReports::get(), &StorageReports::savingFailed,
      [toldAt = std::optional<Millis>()]() mutable {
        // A failure dropped here leaves `toldAt` alone, so it doesn't lengthen the pause. Told at
        // 0 s, one at 12 s is dropped and one at 31 s is told. A failure during playback isn't
        // made up for later; the next one after it is.
        if (PlaybackPresence::get().playing() || (toldAt && Clock::steady() - *toldAt < 30s))
          return;
        // `exchange` hands back the old value, which is empty only the first time, and stores the
        // new time. It must follow the check above, which needs the old one.
        const bool isFirst = !std::exchange(toldAt, Clock::steady());
        showToast(
            {.text = I18n::l("Impossible d'écrire sur le disque : il est peut-être plein. Libère "
                             "de la place, sinon tes modifications seront perdues à la fermeture.",
                             "Could not write to the disk: it may be full. Free some space, or "
                             "your changes will be lost when Tavlo closes."),
             .duration = isFirst ? 30s : 8s, // the first may come below the splash
             .icon = "warning",
             .action = I18n::l("Voir mes téléchargements", "View my downloads"),
             .onAction = [] { Pages::get().push(u"downloads"_qs); }});
      });
}
