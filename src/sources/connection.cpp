/*
 * Turns a failed request into the outcome of trying a source, and that outcome into a sentence for
 * the user. connectionOf() sorts the failure by its kind; sentenceFor() then picks the words, by
 * source type where the advice differs. Some outcomes are turned back into a failure and worded by
 * humanError().
 */
#include "sources/connection.h"

#include "sources/human_error.h"
#include "ui/texts/i18n.h"

namespace {

QString refusal(SourceType type) {
  switch (type) {
  case SourceType::xtream:
    return I18n::l("Identifiants refusés par le serveur.", "Credentials rejected by the server.");
  case SourceType::stalker:
    return I18n::l("Adresse MAC refusée par le portail, ou abonnement expiré.",
                   "MAC address rejected by the portal, or subscription expired.");
  // A playlist leaves the switch for the sentence below it, which also serves any value without a
  // case.
  case SourceType::m3u: break;
  }
  return I18n::l("Lien refusé par le serveur : vérifie qu'il est complet.",
                 "Link rejected by the server: check that it is complete.");
}

QString wrongKindOfServer(SourceType type) {
  switch (type) {
  case SourceType::xtream:
    return I18n::l("Cette adresse n'est pas celle d'un serveur Xtream : vérifie l'URL et le port.",
                   "This address is not an Xtream server: check the URL and the port.");
  case SourceType::stalker:
    return I18n::l("Cette adresse n'est pas celle d'un portail Stalker : vérifie l'URL.",
                   "This address is not a Stalker portal: check the URL.");
  case SourceType::m3u: break;
  }
  return I18n::l("Playlist M3U illisible : vérifie l'URL.",
                 "M3U playlist unreadable: check the URL.");
}

} // namespace

Connection connectionOf(const Failure& failure) {
  switch (failure.kind) {
  // A refusal that carries an HTTP status, such as 403, becomes Blocked; one with status 0 is put
  // down to the login.
  case Failure::Refused: return failure.status == 0 ? Connection::Refused : Connection::Blocked;
  case Failure::Expired: return Connection::Expired;
  // The detail of this failure is the new address. sentenceFor() passes it back to humanError() as
  // the detail, so it must stay the bare address.
  case Failure::Moved: return {Connection::Moved, failure.detail};
  case Failure::Unreachable: return Connection::Unreachable;
  case Failure::Untrusted: return Connection::Untrusted;
  case Failure::Timeout: return Connection::NoAnswer;
  // Limited shares its outcome with Server, so sentenceFor() words it as a technical problem and
  // not as a limit on screens.
  case Failure::Limited:
  case Failure::Server: return Connection::Troubled;
  // Kinds without a case of their own, such as NotFound and Unreadable, end here, and so would a
  // kind that is added to Failure later.
  default: return Connection::NotAProvider;
  }
}

QString sentenceFor(const Connection& connection, SourceType type) {
  switch (connection.outcome) {
  case Connection::Works: break;
  case Connection::Refused: return refusal(type);
  case Connection::Blocked:
    return I18n::l("Accès refusé à cette adresse : vérifie l'URL. Le fournisseur ou un filtre du "
                   "réseau peut aussi bloquer la connexion.",
                   "Access to this address is denied: check the URL. The provider or a filter on "
                   "the network may also be blocking the connection.");
  // The bare kind is enough, as the sentence for Expired has no place for a detail.
  case Connection::Expired: return humanError(Failure::Expired);
  case Connection::Moved: return humanError({Failure::Moved, connection.newAddress});
  case Connection::Unreachable:
    return type == SourceType::stalker
               ? I18n::l("Portail Stalker injoignable : vérifie l'URL et l'adresse MAC.",
                         "Stalker portal unreachable: check the URL and MAC address.")
               : I18n::l("Connexion impossible : vérifie l'URL.",
                         "Connection failed: check the URL.");
  case Connection::Untrusted: return humanError(Failure::Untrusted);
  case Connection::NoAnswer:
    return I18n::l("Le serveur n'a pas répondu à temps : réessaie dans un instant.",
                   "The server did not answer in time: try again in a moment.");
  case Connection::NotAProvider: return wrongKindOfServer(type);
  case Connection::Empty:
    return I18n::l("Cette source ne contient aucune chaîne, aucun film ni aucune série.",
                   "This source holds no channels, movies or shows.");
  case Connection::Troubled: return humanError(Failure::Server);
  }
  return {};
}
