/*
 * Turns the signs of a failed playback into a title and an explanation, in French and English.
 * failureTextFor() is a chain of early returns: the first sign that holds decides the text, so the
 * order of the checks is their ranking, and the last return serves when none holds. The other
 * functions write the sentences for a login that is turned away, an account that is full and a
 * stream that arrives too slowly; two of them return an empty string when there is nothing to
 * tell.
 */
#include "playback/failure/failure_texts.h"

#include "sources/human_error.h"
#include "ui/texts/format.h"
#include "ui/texts/i18n.h"

namespace {

// The noun is chosen apart from the sentence, so that a limit of 1 reads "1 screen" and a limit of
// 2 "2 screens" in the same text.
FailureText subscriptionInUse(int screens) {
  const auto unit = I18n::plural(screens, I18n::l("écran", "screen"), I18n::l("écrans", "screens"));
  return {I18n::l("Abonnement déjà utilisé", "Subscription already in use"),
          I18n::l("Ton abonnement n’autorise que %1 %2 à la fois et un autre écran regarde déjà. "
                  "Arrête la lecture sur l’autre écran, puis réessaie.",
                  "Your subscription allows %1 %2 at a time and another screen is already "
                  "watching. Stop playback on the other screen, then retry.")
              .arg(screens)
              .arg(unit)};
}

} // namespace

// Several signs often hold together, so moving a check changes what the viewer reads. Three
// returns set tellsCause to false, the two for a cut and the last one; the others leave it true,
// which keeps the engine's own message off the screen.
FailureText failureTextFor(const FailureSigns& signs) {
  // Ranks first because it names something the viewer can end here. A 403 that comes while a
  // recording of ours has the line gives this text with the recording's label, not the general one
  // for 403.
  if (!signs.lineHolder.isEmpty())
    return {I18n::l("Abonnement déjà utilisé", "Subscription already in use"),
            I18n::l("« %1 » occupe la dernière connexion de ton abonnement. Arrête son "
                    "enregistrement ou sa diffusion, ou ferme l’autre lecteur, puis réessaie.",
                    "“%1” is using your subscription's last connection. Stop recording or casting "
                    "it, or close the other player, then retry.")
                .arg(signs.lineHolder)};
  if (signs.badCertificate)
    return {I18n::l("Connexion non sécurisée", "Connection not secure"),
            humanError(Failure::Untrusted)};
  // The text is empty for a standing other than Expired or Refused, and the chain then goes on.
  // The title is the same as for a 403 further down, but the explanation comes from the login
  // itself.
  if (const QString lockout = lockoutText(signs.standing); !lockout.isEmpty())
    return {I18n::l("Ton fournisseur a refusé l'accès", "Your provider refused access"), lockout};
  // Stands before the full account: when both hold, the viewer learns that a retry takes the place
  // back, not that the other screen must be stopped first.
  if (signs.lineLost)
    return {I18n::l("Un autre écran a pris la place", "Another screen has taken over"),
            I18n::l("Ton fournisseur a coupé la lecture ici, parce qu’un autre écran utilise ton "
                    "abonnement. Réessaie pour reprendre la place : l’autre écran s’arrêtera.",
                    "Your provider ended playback here because another screen is using your "
                    "subscription. Try again to take it back: the other screen will stop.")};
  // Only the limit goes into the text. The number of active connections is left to
  // connectionsFullText().
  if (signs.connFull) return subscriptionInUse(signs.connFull->max);
  if (signs.isNotice)
    return {
        I18n::l("Ton fournisseur n'envoie pas ce fichier",
                "Your provider is not sending this file"),
        I18n::l("À la place, il envoie un court message. Ton abonnement a peut-être expiré, ou "
                "il est déjà utilisé sur un autre appareil. Ta progression est conservée.",
                "It sends a short message instead. Your subscription may have expired, or be in "
                "use on another device. Your place in the title is kept.")};
  if (signs.pictureDead)
    return {I18n::l("Image indisponible", "Picture unavailable"),
            I18n::l("La lecture a été mise en pause car l’image ne répond plus. Réessaie ou "
                    "reviens à la fiche pour choisir une autre version, par exemple FHD/HD.",
                    "Playback was paused because the picture stopped responding. Retry or return "
                    "to the details to choose another version, such as FHD/HD.")};
  // Must come before the plain cut, which would hold as well and promise to resume at the same
  // position. Without a cut, startsOver has no effect on the text.
  if (signs.cutShort && signs.startsOver)
    return {I18n::l("La lecture s'est interrompue", "Playback was cut short"),
            I18n::l("La lecture a été interrompue. Ce serveur ne permet pas de reprendre : si tu "
                    "réessaies, elle recommence au début.",
                    "Playback was interrupted. This server can't resume: if you retry, it starts "
                    "from the beginning."),
            false};
  // A cut alone doesn't say why it happened, so tellsCause is false and the engine's last error
  // may be shown below.
  if (signs.cutShort)
    return {I18n::l("La lecture s'est interrompue", "Playback was cut short"),
            I18n::l("La lecture a été interrompue. Réessaie pour reprendre au même endroit.",
                    "Playback was interrupted. Retry to resume from the same position."),
            false};
  // Must come before the general 404, which speaks of a deleted file and advises another version;
  // neither fits a channel.
  if (signs.httpStatus == u"404" && signs.isLive)
    return {I18n::l("Cette chaîne ne diffuse pas", "This channel is off the air"),
            I18n::l("Elle est encore dans la liste, mais ton fournisseur ne l'envoie pas (erreur "
                    "404). Essaie une autre chaîne.",
                    "It is still listed, but your provider is not sending it (error 404). Try "
                    "another channel.")};
  if (signs.httpStatus == u"404")
    return {I18n::l("Ce fichier n'existe plus chez ton fournisseur",
                    "This file is gone from your provider"),
            I18n::l("Le titre est encore au catalogue mais le fichier a été supprimé côté serveur "
                    "(erreur 404). Réessayer ne changera rien : cherche une autre version du "
                    "titre.",
                    "The title is still listed but the file was deleted server-side (error 404). "
                    "Retrying will not help: look for another version of this title.")};
  // Reached only when no line holder, lockout, lost line or full account has explained the
  // refusal, so the text has to name both the subscription and the connection limit.
  if (signs.httpStatus == u"403")
    return {I18n::l("Ton fournisseur a refusé l'accès", "Your provider refused access"),
            I18n::l("Ton abonnement ou ton nombre de connexions simultanées bloque ce flux (erreur "
                    "403). Ferme les autres lectures en cours, puis réessaie.",
                    "Your subscription or your simultaneous-connection limit is blocking this "
                    "stream (error 403). Close other playbacks, then retry.")};
  // The reply doesn't tell which of two causes applies, so the text gives both. It still counts as
  // telling the cause.
  if (signs.emptyReply)
    return {I18n::l("Ton fournisseur n'envoie pas ce fichier",
                    "Your provider is not sending this file"),
            I18n::l("Le serveur a accepté la demande puis n'a envoyé aucune donnée. Le fichier est "
                    "peut-être indisponible chez lui, ou ton abonnement est déjà utilisé sur un "
                    "autre appareil : arrête l'autre lecture puis réessaie.",
                    "The server accepted the request but sent no data. The file may be unavailable "
                    "on its side, or your subscription is already in use on another device: stop "
                    "the other playback, then retry.")};
  // Also the text for Cause::OpenFailed and Cause::LiveLost when nothing else is known, since
  // neither sets a sign of its own.
  return {I18n::l("Impossible de lire ce flux", "Can't play this stream"),
          I18n::l("La vidéo ne peut pas être lue pour le moment. Réessaie ou vérifie ta connexion.",
                  "The video cannot be played right now. Try again or check your connection."),
          false};
}

// An empty result means that the login explains nothing. failureTextFor() relies on that to go on
// to the next sign.
QString lockoutText(const Connection& standing) {
  if (standing == Connection::Expired) return humanError(Failure::Expired);
  return standing == Connection::Refused ? humanError(Failure::Refused) : QString();
}

QString connectionsFullText(AccountConnections connections) {
  // The noun follows the limit, not the number in use: one of two reads "1/2 connections".
  const auto unit = I18n::plural(connections.max, I18n::l("connexion", "connection"),
                                 I18n::l("connexions", "connections"));
  // Chained arg() calls fill the lowest marker that is left, so the calls must keep the order
  // active, limit, noun.
  return I18n::l("Ton abonnement est déjà utilisé sur un autre écran (%1/%2 %3). Tant que l’autre "
                 "écran regarde, celui-ci risque de ne pas démarrer.",
                 "Your subscription is already in use on another screen (%1/%2 %3). While the "
                 "other screen is watching, this one may not start.")
      .arg(connections.active)
      .arg(connections.max)
      .arg(unit);
}

QString slowRatesText(double recvKbps, double needKbps) {
  // A received rate of zero or less gives no text, and neither do equal rates. With 2500 received
  // and 6000 needed, the sentence is given 2.5 and 6.
  if (recvKbps <= 0 || recvKbps >= needKbps) return {};
  return I18n::l("Débit reçu : %1 Mb/s · Débit estimé de la vidéo : %2 Mb/s",
                 "Incoming rate: %1 Mb/s · Estimated video rate: %2 Mb/s")
      .arg(Format::decimal(recvKbps / 1000), Format::decimal(needKbps / 1000));
}
