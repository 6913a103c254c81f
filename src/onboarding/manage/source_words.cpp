/*
 * Puts a source's type, its speed and the result of a diagnosis into words. verdict() gives the
 * one sentence that matters most, and details() adds the measurements, or advice when the login is
 * wrong. Both read the same SourceDiagnosis, in which a negative time or speed stands for a
 * measurement that failed. The two have to agree on which cases the verdict already settles alone.
 */
#include "onboarding/manage/source_words.h"

#include "ui/texts/format.h"
#include "ui/texts/i18n.h"

QString SourceWords::kind(SourceType type) {
  switch (type) {
  case SourceType::stalker: return I18n::l("Portail Stalker", "Stalker portal");
  case SourceType::m3u: return I18n::l("Playlist M3U", "M3U playlist");
  case SourceType::xtream: break;
  }
  // Stands after the switch so that each path returns a text; the name is the same in both
  // languages.
  return u"Xtream Codes"_qs;
}

QString SourceWords::speed(double mbps) { return u"%1 Mb/s"_qs.arg(Format::decimal(mbps)); }

// Known causes come before measurements, because a refused or occupied line would otherwise be
// called unreachable or slow.
QString SourceWords::verdict(const SourceDiagnosis& found) {
  if (!found.lineHolder.isEmpty())
    return I18n::l("« %1 » occupe la dernière connexion de ton abonnement.",
                   "“%1” is using your subscription's last connection.")
        .arg(found.lineHolder);
  if (!found.refusal.isEmpty()) return found.refusal;
  // Either failure is enough: a server that answers in 120 ms but whose stream gave -1 still
  // counts as unreachable. This also keeps negative speeds away from the steps below, where 8 is
  // high, 5 is moderate and 2.9 is low.
  if (found.apiMs < 0 || found.mbps < 0)
    return I18n::l("Injoignable — vérifie l'abonnement ou réessaie plus tard.",
                   "Unreachable — check the subscription or retry later.");
  if (found.mbps >= 8)
    return I18n::l("Débit élevé lors de ce test.", "High throughput during this test.");
  if (found.mbps >= 3)
    return I18n::l("Débit modéré lors de ce test. La 4K peut nécessiter davantage de débit.",
                   "Moderate throughput during this test. 4K may require more bandwidth.");
  return I18n::l("Débit faible lors de ce test. Des interruptions sont possibles.",
                 "Low throughput during this test. Playback may buffer.");
}

QStringList SourceWords::details(const SourceDiagnosis& found) {
  // Comes before the test for a refusal, which would return an empty list and lose this advice.
  if (found.isLoginWrong)
    return {I18n::l("Si le mot de passe a changé, ajoute de nouveau cette source avec le nouveau : "
                    "ses favoris et son historique restent.",
                    "If the password has changed, add this source again with the new one: its "
                    "favorites and history will stay.")};
  // The verdict has named the cause, so measurements would add nothing.
  if (!found.lineHolder.isEmpty() || !found.refusal.isEmpty()) return {};
  QStringList lines{Format::labelled(I18n::l("Réponse du serveur", "Server response"),
                                     found.apiMs < 0 ? I18n::l("échec", "failed")
                                                     : u"%1 ms"_qs.arg(found.apiMs))};
  // Zero is a real measurement and is shown; only a negative speed is left out.
  if (found.mbps >= 0)
    lines += Format::labelled(I18n::l("Débit du flux", "Stream throughput"), speed(found.mbps));
  if (!found.title.isEmpty())
    lines += Format::labelled(I18n::l("Chaîne testée", "Tested channel"), found.title);
  // Written as two comparisons so that an optional without a value matches neither, and no line
  // claims to know the limit.
  if (found.singleConnection == true)
    lines += I18n::l("Abonnement limité à 1 connexion simultanée — regarder sur 2 appareils (ou "
                     "enregistrer en regardant) coupera l'un des deux.",
                     "Plan limited to 1 simultaneous connection — watching on 2 devices (or "
                     "recording while watching) will cut one off.");
  if (found.singleConnection == false)
    lines += I18n::l("✓ Au moins 2 connexions simultanées autorisées.",
                     "✓ At least 2 simultaneous connections allowed.");
  return lines;
}
