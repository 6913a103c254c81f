#include "account/screens/restore_session.h"

#include "account/screens/account_form.h"
#include "account/sync/cloud_sync.h"
#include "diagnostics/telemetry.h"
#include "store/store.h"
#include "ui/texts/i18n.h"

RestoreSession::RestoreSession(QObject* parent)
    : QObject(parent),
      _lost(UserAccount::get().lostSession().value_or(UserAccount::LostSession())) {
  Telemetry::event("session_lost", {{"sources", _lost.sources}});
}

QString RestoreSession::explanation() const {
  if (_lost.sources == 1)
    return I18n::l("Cet appareil a perdu sa clé de sécurité (restauration du système ou "
                   "réinstallation) : la connexion et les identifiants enregistrés ne sont plus "
                   "lisibles ici. Reconnecte-toi avec %1 et ta source revient toute seule.",
                   "This device lost its security key (system restore or reinstall): the sign-in "
                   "and the saved credentials can no longer be read here. Sign in again with %1 "
                   "and your source comes back on its own.")
        .arg(_lost.email);
  return I18n::l("Cet appareil a perdu sa clé de sécurité (restauration du système ou "
                 "réinstallation) : la connexion et les identifiants enregistrés ne sont plus "
                 "lisibles ici. Reconnecte-toi avec %1 et tes %2 sources reviennent toutes seules.",
                 "This device lost its security key (system restore or reinstall): the sign-in and "
                 "the saved credentials can no longer be read here. Sign in again with %1 and your "
                 "%2 sources come back on their own.")
      .arg(_lost.email, QString::number(_lost.sources));
}

QCoro::Task<> RestoreSession::signInAndPull() {
  const auto alive = _life.now();
  if (_isBusy || co_await openAccount(AccountForm::Login, _lost.email) == SignIn::None || !alive())
    co_return;
  _isBusy = true;
  _error.clear();
  emit changed();

  const bool isMerged = co_await CloudSync::get().pull();
  const qsizetype sources = Store::get().sources().all().size();
  Telemetry::event("session_restored", {{"sources", sources}});
  if (!alive() || sources > 0) co_return;
  _isBusy = false;
  _error = isMerged
               ? I18n::l("Ce compte ne contient aucune source. Tu peux en ajouter une à la main.",
                         "This account holds no source. You can add one by hand.")
               : I18n::l("Connexion au serveur impossible.", "Cannot reach the server.");
  emit changed();
}
