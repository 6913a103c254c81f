#include "downloads/transfer/fetch_end.h"

#include "ui/texts/i18n.h"

QString FetchEnd::text() const {
  switch (kind) {
  case Whole:
  case Cancelled: return {};
  case Truncated:
  case Refused:
  case OtherFile:
    return I18n::l(
        "Transfert interrompu par la source — réessaie pour reprendre là où il s’est arrêté.",
        "Transfer interrupted by the source — retry to resume where it stopped.");
  case Unreachable: return I18n::l("erreur réseau", "network error");
  case NoLink:
    return I18n::l("La source ne donne pas de lien pour ce titre.",
                   "The source gives no link for this title.");
  case Taken:
    return I18n::l("Un autre écran utilise ton abonnement — la suite viendra toute seule.",
                   "Another screen is using your subscription — this will go on by itself.");
  case Unsavable:
    return I18n::l("Ce flux peut être regardé, mais pas enregistré.",
                   "This stream can be watched, but not saved.");
  case DiskFull:
    return I18n::l("Le disque est plein — libère de la place, puis réessaie.",
                   "The disk is full — free some space, then retry.");
  case Unwritable:
    return I18n::l("Le fichier ou son dossier a disparu, ou ne peut pas être écrit.",
                   "The file or its folder is gone, or can't be written.");
  case Status: break;
  }
  switch (status) {
  case 404:
    return I18n::l(
        "Fichier introuvable chez le fournisseur (404) — cette source ne propose pas ce titre en téléchargement direct.",
        "File not found at the provider (404) — this source does not offer this title as a direct download.");
  case 403:
    return I18n::l(
        "Téléchargement refusé par la source (403) — le fournisseur bloque le téléchargement direct.",
        "Download refused by the source (403) — the provider blocks direct downloads.");
  case 429:
    return I18n::l("Trop de connexions vers la source — réessaie dans un moment.",
                   "Too many connections to the source — try again in a moment.");
  default: return u"HTTP %1"_qs.arg(status);
  }
}

QString FetchEnd::textWhileWaiting() const {
  if (kind == Taken || kind == Unreachable) return text();
  return I18n::l("La source refuse pour l’instant — nouvel essai automatique.",
                 "The source refuses for now — it is asked again by itself.");
}
