/*
 * Picks one sentence for a failure by its kind. A failure of kind Other is first sorted by the
 * words in its detail, so that it can get the same advice as one whose kind was known from the
 * start. What still fits nothing gets a general sentence that quotes the detail, shortened if need
 * be.
 */
#include "sources/human_error.h"

#include "ui/texts/i18n.h"

#include <QStringList>

namespace {

// In UTF-16 units, without the ellipsis: a shortened detail comes to 121.
constexpr qsizetype longestDetail = 120;

/// For failures that come as words only, such as an engine's. The first row that fits decides.
Failure::Kind kindOfWords(const QString& words) {
  // Built once, at the first call. The order of the rows matters where a text fits several: "HTTP
  // 403: too many connections" gives Refused, because the first row is tried whole before the one
  // for Limited.
  static const std::pair<Failure::Kind, QStringList> rows[] = {
      {Failure::Refused,
       {"http 401", "http 403", "unauthorized", "forbidden", "invalid credential", "auth failed"}},
      {Failure::Limited, {"http 429", "max connection", "too many", "limit reach"}},
      {Failure::Timeout, {"timeout", "timed out"}},
      {Failure::Unreachable,
       {"connection refused", "connection reset", "connection closed", "failed host lookup",
        "network is unreachable"}},
      {Failure::NotFound, {"http 404", "not found"}},
      {Failure::Server, {"http 5", "internal server"}},
  };
  // Patterns are found anywhere in the text and in any case, so "HTTP 503" contains "http 5" and
  // gives Server. A short pattern added here can therefore catch more than it was meant for.
  for (const auto& [kind, patterns] : rows)
    for (const QString& pattern : patterns)
      if (words.contains(pattern, Qt::CaseInsensitive)) return kind;
  // An empty text contains none of the patterns and ends here too.
  return Failure::Other;
}

} // namespace

QString humanError(const Failure& failure) {
  // The words count for Other alone: a kind that is already set wins over whatever its detail
  // says.
  switch (failure.kind == Failure::Other ? kindOfWords(failure.detail) : failure.kind) {
  case Failure::Refused:
    return I18n::l("La source refuse l'accès : identifiants invalides ou abonnement expiré. "
                   "Vérifie ta source dans Paramètres → Sources.",
                   "The source refused access: invalid credentials or expired subscription. "
                   "Check your source in Settings → Sources.");
  case Failure::Expired:
    return I18n::l("Cet abonnement a expiré : renouvelle-le auprès de ton fournisseur.",
                   "This subscription has expired: renew it with your provider.");
  case Failure::Moved:
    // Both texts need their %1, for the address is filled into whichever is chosen.
    return I18n::l("Ce portail a déménagé : entre sa nouvelle adresse, %1.",
                   "This portal has moved: enter its new address, %1.")
        .arg(failure.detail);
  case Failure::Limited:
    return I18n::l("Ta source limite le nombre d'écrans simultanés — un autre appareil est "
                   "peut-être en train de regarder.",
                   "Your source limits simultaneous screens — another device may be watching "
                   "right now.");
  case Failure::Timeout:
    return I18n::l("La source met trop de temps à répondre. Elle est peut-être surchargée — "
                   "réessaie dans un instant.",
                   "The source is taking too long to respond. It may be overloaded — try again "
                   "in a moment.");
  case Failure::Unreachable:
    return I18n::l("Impossible de joindre la source. Vérifie ta connexion Internet — ou la source "
                   "est hors ligne.",
                   "Could not reach the source. Check your Internet connection — or the source "
                   "is offline.");
  case Failure::Untrusted:
    // This tells the user that the login was held back, so Untrusted may be used only where the
    // failure came before any credentials were sent.
    return I18n::l("Le certificat du serveur n'a pas pu être vérifié, et tes identifiants ne lui "
                   "ont pas été envoyés. Vérifie la date de cet appareil, ou préviens ton "
                   "fournisseur.",
                   "The server's certificate could not be verified, so your login was not sent "
                   "to it. Check this device's date, or tell your provider.");
  case Failure::NotFound:
    return I18n::l("Ce contenu n'existe plus sur la source.",
                   "This content no longer exists on the source.");
  case Failure::Server:
    return I18n::l("La source a un problème technique de son côté. Réessaie plus tard.",
                   "The source has a technical problem on its end. Try again later.");
  case Failure::Unreadable:
    return I18n::l("La source a renvoyé une réponse illisible (playlist ou portail invalide ?).",
                   "The source returned an unreadable response (invalid playlist or portal?).");
  case Failure::Storage:
    return I18n::l("Impossible d'écrire sur le disque : il est peut-être plein. Libère de la place "
                   "et réessaie.",
                   "Could not write to the disk: it may be full. Free some space and try again.");
  case Failure::Cancelled:
  case Failure::Other: break;
  }
  const QString& detail = failure.detail;
  // A detail of exactly 120 is shown whole. The size is compared first because first() must not be
  // asked for more than there is. The text is quoted as it came, so whoever fills the detail has
  // to keep credentials out of it.
  return I18n::l("Une erreur est survenue (%1)", "Something went wrong (%1)")
      .arg(detail.size() > longestDetail ? detail.first(longestDetail) + u'…' : detail);
}
