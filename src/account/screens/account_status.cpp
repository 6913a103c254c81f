#include "account/screens/account_status.h"

#include "account/screens/account_form.h"
#include "account/sync/cloud_sync.h"
#include "account/user_account.h"
#include "backend/backend.h"
#include "pins/pin_question.h"
#include "store/store.h"
#include "ui/pages/dialogs.h"
#include "ui/texts/i18n.h"

namespace {

QCoro::Task<> confirmLogout() {
  if (co_await confirm(
          {.title = I18n::l("Te déconnecter ?", "Sign out?"),
           .text = I18n::l("Tes sources, profils et historique restent sur cet appareil.",
                           "Your sources, profiles and history stay on this device."),
           .yes = I18n::l("Déconnexion", "Sign out"),
           .danger = true}) &&
      co_await askAnAdult(
          PinQuestion::ofAdults(I18n::l("Il est demandé pour se déconnecter du compte.",
                                        "It is needed to sign out of the account."))))
    UserAccount::get().logout();
}

} // namespace

AccountStatus::AccountStatus(QObject* parent) : QObject(parent) {
  connect(&UserAccount::get(), &UserAccount::changed, this, &AccountStatus::changed);
  connect(&CloudSync::get(), &CloudSync::changed, this, &AccountStatus::changed);
  connect(&Store::get(), &Store::audienceChanged, this, &AccountStatus::changed);
}

bool AccountStatus::showsBanner() {
  return UserAccount::isOffered() && !Store::get().parental().isViewerRestricted();
}

bool AccountStatus::isSignedIn() { return UserAccount::get().isSignedIn(); }
bool AccountStatus::isExpired() { return CloudSync::get().isRefused(); }
bool AccountStatus::isRestoring() {
  return UserAccount::isOffered() && CloudSync::get().isRestoring();
}

QString AccountStatus::email() { return UserAccount::get().email(); }

void AccountStatus::registerFromBanner() {
  detach(openAccountFrom(AccountForm::Register, "settings"));
}

void AccountStatus::signInFromBanner() { detach(openAccountFrom(AccountForm::Login, "settings")); }

void AccountStatus::signIn() {
  detach(openAccount(AccountForm::Login, isExpired() ? email() : QString()));
}
void AccountStatus::signOut() { detach(confirmLogout()); }

BetaRequest::BetaRequest(QObject* parent) : QObject(parent) {
  connect(&I18n::get(), &I18n::changed, this, &BetaRequest::changed);
  whenDone(Backend::me(UserAccount::get().token()),
           [this, wanted = _question.now()](const std::optional<Json>& me) {
             if (!wanted() || !me) return;
             _status = json::text(json::at(*me, "beta_request"));
             emit changed();
           });
}

QString BetaRequest::title() const {
  if (_status == u"beta") return I18n::l("Tu es bêta-testeur", "You are a beta tester");
  if (_status == u"pending") return I18n::l("Demande envoyée", "Request sent");
  return I18n::l("Devenir bêta-testeur", "Become a beta tester");
}

QString BetaRequest::text() const {
  if (_hasFailed)
    return I18n::l("Envoi impossible pour le moment. Réessaie plus tard.",
                   "Could not send it right now. Try again later.");
  if (_status == u"beta")
    return I18n::l("Tu reçois les nouvelles versions avant tout le monde. Merci pour tes retours !",
                   "You get new versions before everyone else. Thanks for your feedback!");
  if (_status == u"pending")
    return I18n::l(
        "On revient vers toi très vite. Les nouvelles versions arriveront ensuite sur cet appareil.",
        "We will get back to you soon. New versions will then reach this device.");
  return I18n::l("Teste les nouveautés avant tout le monde et aide-nous à les peaufiner.",
                 "Try new features before everyone else and help us polish them.");
}

void BetaRequest::ask() {
  if (std::exchange(_isBusy, true)) return;
  _hasFailed = false;
  emit changed();
  whenDone(Backend::betaRequest(UserAccount::get().token()),
           [this, wanted = _question.next()](const std::optional<QString>& status) {
             if (!wanted()) return;
             _isBusy = false;
             _hasFailed = !status;
             _status = status.value_or(_status);
             emit changed();
           });
}
